import { createContext, Script } from 'node:vm'

/**
 * Runs what a text from outside could keep busy for ever, such as a regular expression. Fails when that takes longer.
 *
 * A task is stopped wherever it is: it must leave nothing behind.
 */
export function limited<Result>(milliseconds: number, task: () => Result): Result {
  room.task = task
  try {
    return runTask.runInContext(room, { timeout: milliseconds })
  } finally {
    room.task = undefined
  }
}

const room = createContext({})
const runTask = new Script('task()')
