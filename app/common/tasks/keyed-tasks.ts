import { withStack } from '../log/compact-error.ts'
import { logFailure } from '../log/log.ts'

/** Identifies a debounced or throttled task: a tag, or a tag and a name where each name has a task of its own. */
export type TaskKey = FunctionTag | readonly [tag: FunctionTag, name: string]

export type FunctionTag =
  | 'applyProfile'
  | 'changeProxy'
  | 'coreErrorNotifier'
  | 'dialerLoopNotifier'
  | 'loadedProvider'
  | 'reloadPackages'
  | 'restartCore'
  | 'savePreferences'
  | 'saveSharedFile'
  | 'suspend'
  | 'updateConfig'
  | 'updateGroups'

type Task = () => unknown

/** Runs the last task of a burst, once its calls have stopped for a while. */
export class Debouncer {
  readonly #timers = new Map<string, Timer>()

  call(key: TaskKey, task: Task, duration = 600): void {
    this.cancel(key)
    const name = String(key)
    const run = () => {
      this.#timers.delete(name)
      void runKeyedTask(name, task)
    }
    this.#timers.set(name, setTimeout(run, duration))
  }

  cancel(key: TaskKey): void {
    const name = String(key)
    clearTimeout(this.#timers.get(name))
    this.#timers.delete(name)
  }
}

/** Runs the first task of a burst and drops the others of the next 3 seconds. */
export class Throttler {
  readonly #quiet = new Set<string>()

  /** Returns whether the task was dropped. */
  call(key: TaskKey, task: Task): boolean {
    const name = String(key)
    if (this.#quiet.has(name)) return true
    this.#quiet.add(name)
    setTimeout(() => this.#quiet.delete(name), 3000)
    void runKeyedTask(name, task)
    return false
  }
}

export const debouncer = new Debouncer()
export const throttler = new Throttler()

type Timer = ReturnType<typeof setTimeout>

/** Logs a failure, because nobody waits for these tasks. */
async function runKeyedTask(name: string, task: Task): Promise<void> {
  try {
    await task()
  } catch (error) {
    logFailure(`Scheduled task ${name} failed`, withStack(error))
  }
}
