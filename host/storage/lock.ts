import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { setTimeout as wait } from 'node:timers/promises'
import { untilAborted } from '../until-aborted.ts'

/** Waits for the lock, calls `onHeld`, and holds it until the signal is aborted. */
export async function holdLock(
  path: string,
  onHeld: () => void,
  signal: AbortSignal,
): Promise<void> {
  signal.throwIfAborted()
  let release = tryLock(path)
  while (!release) {
    await wait(retryIntervalMs, undefined, { signal })
    release = tryLock(path)
  }
  onHeld()
  await untilAborted(signal).finally(release)
}

const retryIntervalMs = 50

/**
 * Takes the lock if it is free, and returns the function that releases it. SQLite locks the file by the system's own
 * means on every platform, so the lock ends with the process that holds it. The file stays empty. The lock is also lost
 * when the returned function is garbage-collected.
 */
export function tryLock(path: string): (() => void) | undefined {
  mkdirSync(dirname(path), { recursive: true })
  const file = new DatabaseSync(path, { timeout: 0 })
  try {
    file.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
    return () => file.close()
  } catch (error) {
    file.close()
    if ((error as { errcode?: number }).errcode === busy) return undefined
    throw error
  }
}

const busy = 5
