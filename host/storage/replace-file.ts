import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

/**
 * Replaces a file atomically: readers find the old or the new content, also after a crash. The new content is durable
 * when the promise resolves, where the file system allows it. Of two writes at a time, the one that ends last counts.
 */
export async function replaceFile(
  target: string,
  content: string | Uint8Array | AsyncIterable<Uint8Array>,
): Promise<void> {
  const temporary = `${target}.${process.pid}.${++writes}.torvane-tmp`
  try {
    await mkdir(dirname(target), { recursive: true })
    await writeFile(temporary, content, { mode: 0o600, flush: true })
    await renameOver(target, temporary)
  } catch (error) {
    await rm(temporary, { force: true })
    throw error
  }
  await flushDirectory(dirname(target))
}

/** Makes the names of temporary files unique. */
let writes = 0

/**
 * Matches the temporary files of a crashed process, and nobody else's. The second half is for older versions, whose
 * files had no mark of ours: it knows those that may hold a secret or a subscription.
 */
export const leftBehind =
  /\.\d+\.\d+\.torvane-tmp$|^temp\d{16}[a-z]{8}\b|^(\d{15,}\.yaml|preferences\.json|secrets\.json(\.key)?)\.\d+\.\d+\.tmp$/

const maxAttempts = 10
const retryDelayMs = 50

/** Tries again, since a virus scanner or an indexer may hold the target for a moment. */
async function renameOver(target: string, temporary: string): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await rename(temporary, target)
    } catch (error) {
      if (attempt === maxAttempts) throw error
    }
    await wait(retryDelayMs)
  }
}

/** Makes a rename durable at once. Some file systems can't do that, but the new file is in place on these too. */
async function flushDirectory(path: string): Promise<void> {
  try {
    await using directory = await open(path)
    await directory.sync()
  } catch (error) {
    if (lossCodes.has((error as NodeJS.ErrnoException).code)) throw error
    // The system writes the rename to the disk a little later.
  }
}

/** The errors of a disk that has failed or is full, and so may have lost the rename. */
const lossCodes = new Set<string | undefined>(['EIO', 'ENOSPC', 'EDQUOT'])
