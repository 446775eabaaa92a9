import { once } from 'node:events'
import { rm } from 'node:fs/promises'
import { Worker } from 'node:worker_threads'
import { type Outcome, type PackedRows, packRows, type SqlDatabase } from '../../device/database.ts'
import type { Request, StatementRequest } from './database-thread.ts'
import { TaskQueue } from './task-queue.ts'

export function createDatabase(path: string, cleanUp: AsyncDisposableStack): SqlDatabase {
  const thread = new DatabaseThread(path)
  /** Gives the database to one statement or transaction at a time. */
  const queue = new TaskQueue()
  cleanUp.defer(() => queue.run(() => thread.stop()))
  let begun = 0
  let open = 0
  const runWithin = (transaction: number, text: string, parameters: PackedRows) => {
    if (transaction !== open) throw new Error('The transaction is over')
    return thread.ask({ text, parameters, inTransaction: true })
  }
  return {
    run: async (text, parameters, transaction) =>
      transaction === undefined
        ? queue.run(() => thread.ask({ text, parameters, inTransaction: false }))
        : runWithin(transaction, text, parameters),
    transaction: (onBegun, signal) =>
      queue.run(async () => {
        if (signal.aborted) return
        await thread.ask({ text: 'BEGIN', parameters: noParameters, inTransaction: false })
        open = ++begun
        onBegun(open)
        if (!signal.aborted) await once(signal, 'abort')
        open = 0
        await thread.ask('roll back')
      }),
    async commit(transaction) {
      await runWithin(transaction, 'COMMIT', noParameters)
    },
    clear: () =>
      queue.run(async () => {
        await thread.stop()
        await rm(path, { force: true })
        await rm(`${path}-journal`, { force: true })
      }),
  }
}

/** One row without values: the statement runs once. */
const noParameters = packRows([[]])

/** The thread that runs SQLite. It starts with the first request, and again after it was stopped or has crashed. */
class DatabaseThread {
  readonly #path: string
  readonly #queue = new TaskQueue()
  #worker: Worker | undefined

  constructor(path: string) {
    this.#path = path
  }

  ask(request: StatementRequest): Promise<Outcome>
  ask(request: Request): Promise<unknown>
  ask(request: Request): Promise<unknown> {
    return this.#queue.run(async () => {
      // An ended thread leaves nothing to undo. A new one would open the file before somebody has made it writable.
      if (request === 'roll back' && !this.#worker) return
      this.#worker ??= new Worker(new URL('database-thread.ts', import.meta.url), {
        workerData: this.#path,
      })
      this.#worker.postMessage(request)
      const [answer] = await once(this.#worker, 'message').catch((error) => {
        this.#worker = undefined
        throw error
      })
      if (answer instanceof Error) throw answer
      return answer
    })
  }

  stop(): Promise<void> {
    return this.#queue.run(async () => {
      await this.#worker?.terminate()
      this.#worker = undefined
    })
  }
}
