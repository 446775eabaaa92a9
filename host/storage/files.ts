/*
 * Builds the file access of the app over Node's `fs`. A path is first resolved by `paths`, which
 * refuses places outside the app, and only the result reaches the disk. Reads that may miss run
 * inside `unlessMissing` and answer undefined. `writeAtomically` and `copyAtomically` share one
 * queue; the other writes go straight to the file and don't wait for it.
 */
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { mkdir, open, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { promisify } from 'node:util'
import { unzip, type ZlibOptions } from 'node:zlib'
import type { Files } from '../../device/files.ts'
import { envelopeStart, isEnvelope, openEnvelope } from '../http/subscription-envelope.ts'
import type { AllowedPaths } from './allowed-paths.ts'
import { holdLock } from './lock.ts'
import { readBytes, readTextIfThere, unlessMissing } from './read-file.ts'
import { replaceFile } from './replace-file.ts'
import { TaskQueue } from './task-queue.ts'

export function createFiles(paths: AllowedPaths): Files {
  const replacements = new TaskQueue()
  return {
    stat: (path) =>
      unlessMissing(async () => {
        const facts = await stat(paths.find(path))
        return {
          kind: facts.isDirectory() ? 'directory' : 'file',
          size: facts.size,
          modified: facts.mtimeMs,
        }
      }),
    readText: async (path) => readTextIfThere(paths.find(path)),
    readBytes: (path) => unlessMissing(() => readBytes(paths.find(path))),
    readStart: (path, length) =>
      unlessMissing(async () => {
        // A UTF-8 character has at most four bytes, so `length * 4` bytes hold enough: for 6
        // characters, 24 bytes are read. A character cut off at the end of them lies behind the
        // slice.
        const start = await readFirst(paths.find(path), length * maxCharacterBytes)
        return start.toString().slice(0, length)
      }),
    async write(path, content) {
      const target = paths.find(path)
      await mkdir(dirname(target), { recursive: true })
      await writeFile(target, content)
    },
    writeAtomically: (path, content) =>
      replacements.run(() => replaceFile(paths.find(path), content)),
    copyAtomically: (source, target) =>
      replacements.run(async () => {
        // Opened first, so that a missing source fails before the target is touched.
        await using file = await open(paths.find(source))
        await replaceFile(paths.find(target), file.createReadStream({ highWaterMark: chunkBytes }))
      }),
    async decompressUnlabeled(path) {
      const file = paths.find(path)
      const limits = { chunkSize: chunkBytes, maxOutputLength: maxInflatedBytes }
      try {
        // The write begins only after everything has been unpacked within the limit, so a failure
        // to unpack leaves the file as it was.
        await writeFile(file, await inflateAny(await readFile(file), limits))
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === 'ERR_BUFFER_TOO_LARGE') {
          throw new Error(`The file unpacks to more than ${maxInflatedBytes} bytes`)
        }
        // Codes with `Z_` mean plain or damaged data, which stays as it is; a missing file or a
        // full disk is passed on.
        if (!isNotCompressed(error)) throw error
      }
    },
    async decodeSubscriptionContent(path, url) {
      const file = paths.find(path)
      // Looks at the first bytes only, so that an ordinary file is neither loaded whole nor
      // rewritten.
      if (!isEnvelope(await readFirst(file, envelopeStart))) return
      await writeFile(file, openEnvelope(await readFile(file), url))
    },
    async makeDirectory(path) {
      await mkdir(paths.find(path), { recursive: true })
    },
    list: async (path) => (await unlessMissing(() => readdir(paths.find(path))))?.sort() ?? [],
    // With `find`, a link would be followed and its target deleted in its stead.
    remove: (path) => rm(paths.findEntry(path), { recursive: true, force: true }),
    lock: (path, onHeld, signal) => holdLock(paths.find(path), onHeld, signal),
    async sha256(path) {
      const hash = createHash('sha256')
      for await (const part of createReadStream(paths.find(path))) hash.update(part)
      return hash.digest('hex')
    },
  }
}

/** Reading is many times faster than with Node's default. */
const chunkBytes = 1024 * 1024
/** A few thousand bytes can unpack to more than any disk holds. */
const maxInflatedBytes = 64 * 1024 * 1024
/** The longest character of UTF-8. */
const maxCharacterBytes = 4

/** Decompresses gzip or zlib data, which it tells apart by the header. */
const inflateAny = promisify<Buffer, ZlibOptions, Buffer>(unzip)

/** Whether data was not compressed, or is damaged. */
const isNotCompressed = (error: unknown) => (error as NodeJS.ErrnoException).code?.startsWith('Z_')

async function readFirst(path: string, length: number): Promise<Buffer> {
  await using file = await open(path)
  // A file shorter than `length` fills only part of the buffer. Without the cut, zero bytes would
  // follow the text.
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length))
  return buffer.subarray(0, bytesRead)
}
