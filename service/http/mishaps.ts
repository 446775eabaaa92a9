import type { ServerResponse } from 'node:http'
import { Refusal } from '../programme.ts'

/** What a test can do to one answer. Each promise is fulfilled when the request has arrived. */
export interface Mishap {
  /** The operation runs, but its answer waits for `release`. */
  hold(): { readonly arrived: Promise<void>; readonly release: () => void }
  /** The operation runs, and the connection breaks before the answer. The app then repeats a GET at another origin. */
  lose(): Promise<void>
  /** The operation doesn't run, and the request is refused. */
  fail(refusal?: Refusal): Promise<void>
}

type Interference = (operate: () => Promise<Send>) => Promise<Send>
type Send = (response: ServerResponse) => void

/** The mishaps that wait for their operations, first come first served. */
export class Mishaps {
  readonly #waiting: { operation: string; interfere: Interference }[] = []

  next(operation: string): Mishap {
    const { promise: arrived, resolve: arrive } = Promise.withResolvers<void>()
    const plan = (interfere: Interference) => {
      this.#waiting.push({ operation, interfere })
      return arrived
    }
    return {
      hold() {
        const { promise: released, resolve: release } = Promise.withResolvers<void>()
        void plan((operate) =>
          operate().finally(() => {
            arrive()
            return released
          }),
        )
        return { arrived, release }
      },
      lose: () =>
        plan(async (operate) => {
          await operate().catch(() => {})
          arrive()
          return (response) => response.destroy()
        }),
      fail: (refusal = new Refusal(500, 'FAILED', 'The service has failed.')) =>
        plan(async () => {
          arrive()
          throw refusal
        }),
    }
  }

  /** Runs the operation with the next mishap that waits for it, if any. Returns the function that sends the answer. */
  pass(operation: string, operate: () => Promise<Send>): Promise<Send> {
    const index = this.#waiting.findIndex((waiting) => waiting.operation === operation)
    const [mishap] = index < 0 ? [] : this.#waiting.splice(index, 1)
    return mishap ? mishap.interfere(operate) : operate()
  }
}
