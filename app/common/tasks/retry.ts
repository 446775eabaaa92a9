import { pause } from './pause.ts'

/** Runs a task up to three times, 200 ms apart, while its result asks for another try. A failure is not tried again. */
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
