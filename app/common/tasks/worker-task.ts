import { withTimeout } from './with-timeout.ts'

/**
 * Lets a function run off the page's thread, on a worker of its own for each call. It takes and gives plain values.
 * Bytes among them, or among their members, are not copied but given away: the caller has them no more.
 *
 * The module of the worker calls `serveTask` with the same function. Where there are no workers, as in tests, the
 * function is loaded and runs right here.
 */
export function onWorker<Args extends unknown[], Result>(
  create: () => Worker,
  load: () => Promise<(...args: Args) => Result | Promise<Result>>,
  limit?: Limit<Result>,
): (...args: Args) => Promise<Result> {
  return async (...args) => {
    if (typeof Worker === 'undefined') return await (await load())(...args)
    const worker = create()
    try {
      const answer = ask<Args, Result>(worker, args)
      return await (limit ? withTimeout(answer, limit.onTimeout, limit.milliseconds) : answer)
    } finally {
      worker.terminate()
    }
  }
}

/** Ends a function that doesn't come back, and gives something in place of its result. */
export interface Limit<Result> {
  milliseconds: number
  onTimeout: () => Result
}

type Answer<Result> = { result: Result } | { error: unknown }

async function ask<Args extends unknown[], Result>(worker: Worker, args: Args): Promise<Result> {
  const answer = await new Promise<Answer<Result>>((resolve, reject) => {
    worker.addEventListener('message', ({ data }) => resolve(data))
    worker.addEventListener('error', ({ message }) => reject(new Error(message || 'No worker')))
    worker.postMessage(args, buffersOf(args))
  })
  if ('error' in answer) throw answer.error
  return answer.result
}

/** Answers the one call for which this worker was made. */
export function serveTask<Args extends unknown[], Result>(
  run: (...args: Args) => Result | Promise<Result>,
): void {
  const answer = async (args: Args): Promise<Answer<Result>> => {
    try {
      return { result: await run(...args) }
    } catch (error) {
      return { error }
    }
  }
  addEventListener('message', ({ data }) => {
    void answer(data).then((given) =>
      postMessage(given, { transfer: buffersOf(Object.values(given)) }),
    )
  })
}

function buffersOf(values: readonly unknown[]): ArrayBuffer[] {
  return values
    .flatMap((value) => (isPlain(value) ? [value, ...Object.values(value)] : [value]))
    .flatMap((value) => (value instanceof Uint8Array ? [value.buffer as ArrayBuffer] : []))
}

const isPlain = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
