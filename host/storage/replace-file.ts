import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

/**
 * Replaces a file in one step: whoever reads it, and whatever dies meanwhile, finds the old or the new content. The new
 * content is durable when this answers. Of two writes at a time, the one that ends last counts.
 */
export async function replaceFile(
  target: string,
  content: string | Uint8Array | AsyncIterable<Uint8Array>,
): Promise<void> {
  const sibling = `${target}.${process.pid}.${++writes}.tmp`
  try {
    await mkdir(dirname(target), { recursive: true })
    await writeFile(sibling, content, { mode: 0o600, flush: true })
    await renameOver(target, sibling)
  } catch (error) {
    await rm(sibling, { force: true })
    throw error
  }
  await flushDirectory(dirname(target))
}

/** Tells the siblings of writes that run at the same time apart. */
let writes = 0

/** Matches the siblings that a process left behind when it died in the middle. */
export const leftBehind = /\.\d+\.\d+\.tmp$/

const attempts = 10
const pause = 50

/** A scanner or an indexer may hold the target for a moment. */
async function renameOver(target: string, sibling: string): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await rename(sibling, target)
    } catch (error) {
      if (attempt === attempts) throw error
    }
    await wait(pause)
  }
}

/** Makes a rename durable; Windows does so by itself, and can't open a directory. */
async function flushDirectory(path: string): Promise<void> {
  if (process.platform === 'win32') return
  await using directory = await open(path)
  await directory.sync()
}
