import { readFile } from 'node:fs/promises'
import { isMissing } from '../failures.ts'

export const readTextIfThere = (path: string): Promise<string | undefined> =>
  unlessMissing(() => readFile(path, 'utf8'))

export async function unlessMissing<Result>(
  read: () => Promise<Result>,
): Promise<Result | undefined> {
  try {
    return await read()
  } catch (error) {
    if (isMissing(error)) return undefined
    throw error
  }
}

/** Returns a plain `Uint8Array`, as the page gets it: Node's `Buffer` behaves differently. */
export async function readBytes(path: string): Promise<Uint8Array> {
  const { buffer, byteOffset, length } = await readFile(path)
  return new Uint8Array(buffer, byteOffset, length)
}
