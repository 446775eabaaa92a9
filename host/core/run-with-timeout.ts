import { createContext, Script } from 'node:vm'

/**
 * Runs a synchronous task, such as a regular expression from outside, and throws when it takes too long. It may be
 * stopped at any point, so it must have no side effects.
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
