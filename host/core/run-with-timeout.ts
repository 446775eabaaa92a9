import { createContext, Script } from 'node:vm'

/**
 * Runs a synchronous task that input from outside may keep busy for ever, such as a regular expression. Throws when it
 * takes too long. The task may be stopped at any point, so it must have no side effects.
 */
export function runWithTimeout<Result>(timeoutMs: number, task: () => Result): Result {
  room.task = task
  try {
    return runTask.runInContext(room, { timeout: timeoutMs })
  } finally {
    room.task = undefined
  }
}

const room = createContext({})
const runTask = new Script('task()')
