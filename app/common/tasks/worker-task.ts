import { withTimeout } from './with-timeout.ts'

/**
 * Makes a function run in a web worker, a new one for each call. Arguments and results are plain values. Byte arrays
 * are transferred instead of copied, so the sender can't use them any more.
 *
 * The worker's module calls `serveTask` with the same function. Without workers, as in tests, the function runs on the
 * calling thread.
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

/** The timeout of a call, and the result after that. */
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

/** Runs the function for this worker's only call. */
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
