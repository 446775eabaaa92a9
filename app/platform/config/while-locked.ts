import type { Files } from '../../../device/files.ts'

/** Waits for the lock file, and holds it until the task has ended. */
export async function whileLocked<T>(
  files: Files,
  path: string,
  task: () => Promise<T>,
): Promise<T> {
  const held = Promise.withResolvers<void>()
  const release = new AbortController()
  // After the task, the call is aborted, and its rejection has no effect any more.
  files.lock(path, held.resolve, release.signal).catch(held.reject)
  await held.promise
  try {
    return await task()
  } finally {
    release.abort()
  }
}
