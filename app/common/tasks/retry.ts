import { pause } from './pause.ts'

/** Runs a task up to three times, 200 ms apart, while `retryIf` accepts its result. An error isn't retried. */
export async function retry<T>(
  task: () => Promise<T>,
  retryIf: (result: T) => boolean,
): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    const result = await task()
    if (attempt === 3 || !retryIf(result)) return result
    await pause(200)
  }
}
