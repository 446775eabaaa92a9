import { logFailure } from '../../common/log/log.ts'
import { TaskPool } from '../../common/tasks/task-pool.ts'
import { coreFailureLogLevel, isCoreUnavailable } from '../../core/bridge/method-exception.ts'
import type { Delay } from '../../core/groups/delay.ts'
import type { Access } from '../../state/container/scope.ts'
import { coreHandlerProvider } from '../../state/core.ts'
import { type DelayTarget, delayTestKey } from './delay-target.ts'
import { delayDataSourceProvider } from './delays.ts'
import { pendingDelayTestsProvider } from './pending-delay-tests.ts'

/**
 * Runs delay tests in the core, at most 32 at once. Progress and results are published every 300 ms, so that hundreds
 * of tests don't render the screens hundreds of times.
 */
export class DelayTests {
  readonly #read: Access['read']
  readonly #notifier: Access['notifier']
  readonly #pool = new TaskPool(32)
  readonly #runs = new Set<Run>()
  #unpublished = nothing()
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(read: Access['read'], notifier: Access['notifier']) {
    this.#read = read
    this.#notifier = notifier
  }

  /** Tests each line once. Returns false if the tests were cancelled. */
  async run(targets: readonly DelayTarget[], timeout: number): Promise<boolean> {
    const byKey = new Map(targets.map((target) => [delayTestKey(target), target]))
    const { promise: cancelled, resolve: cancel } = Promise.withResolvers<void>()
    const run: Run = { keys: new Set(byKey.keys()), timeout, isOver: false, cancel }
    this.#runs.add(run)
    this.#unpublished.acquired.push(...run.keys)
    const tests = Array.from(byKey, ([key, target]) =>
      this.#pool.run(() => this.#test(key, target, run)),
    )
    this.#publish()
    await Promise.race([Promise.all(tests), cancelled])
    if (!this.#runs.delete(run)) return false
    this.#unpublished.released.push(...run.keys)
    this.#publish()
    return true
  }

  async #test(key: string, target: DelayTarget, run: Run): Promise<void> {
    if (run.isOver) return
    this.#unpublished.started.push(key)
    this.#publishSoon()
    try {
      const core = this.#read(coreHandlerProvider)
      const delay = await core.testDelay({ ...target, timeout: run.timeout })
      if (!run.isOver) this.setDelay(delay)
    } catch (error) {
      // Without a core, the other tests would fail too.
      if (isCoreUnavailable(error)) run.isOver = true
      logFailure(`Delay test failed for ${target.proxyName}`, error, coreFailureLogLevel(error))
    }
    if (!run.keys.delete(key)) return
    this.#unpublished.finished.push(key)
    this.#publishSoon()
  }

  /** Stores the result of a test, which the core may also have started on its own. */
  setDelay(delay: Delay): void {
    this.#unpublished.delays.push(delay)
    this.#publishSoon()
  }

  /** Ends all runs. Results that are not shown yet are dropped. */
  cancel(): void {
    this.dispose()
    this.#notifier(pendingDelayTestsProvider).clear()
  }

  /** Stops the tests without publishing that. */
  dispose(): void {
    for (const run of this.#runs) {
      run.isOver = true
      run.keys.clear()
      run.cancel()
    }
    this.#runs.clear()
    clearTimeout(this.#timer)
    this.#timer = undefined
    this.#unpublished = nothing()
  }

  #publishSoon(): void {
    this.#timer ??= setTimeout(() => this.#publish(), 300)
  }

  #publish(): void {
    clearTimeout(this.#timer)
    this.#timer = undefined
    const { delays, ...progress } = this.#unpublished
    this.#unpublished = nothing()
    this.#notifier(delayDataSourceProvider).setDelays(delays)
    this.#notifier(pendingDelayTestsProvider).apply(progress)
  }
}

interface Run {
  /** The keys of the tests that have not ended. */
  readonly keys: Set<string>
  /** Milliseconds for each test. */
  readonly timeout: number
  /** Whether to start no further tests and ignore all results. */
  isOver: boolean
  readonly cancel: () => void
}

/** An empty batch of changes to publish. */
const nothing = () => ({
  acquired: [] as string[],
  started: [] as string[],
  finished: [] as string[],
  released: [] as string[],
  delays: [] as Delay[],
})
