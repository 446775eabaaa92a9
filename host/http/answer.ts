import { isUtf8 } from 'node:buffer'
import type { IncomingMessage } from 'node:http'
import { pipeline } from 'node:stream'
import { createGunzip } from 'node:zlib'
import type { HttpHeader } from '../../device/http.ts'
import { httpFailure } from './failure.ts'

export function headersOf({ rawHeaders }: IncomingMessage): HttpHeader[] {
  return Array.from({ length: rawHeaders.length / 2 }, (_, index) => {
    const [name = '', value = ''] = rawHeaders.slice(index * 2)
    return [name.toLowerCase(), toText(value)]
  })
}

/** Decodes the value of a header: Node reads it as Latin-1, but servers also send UTF-8. */
export function toText(header: string): string {
  const bytes = Buffer.from(header, 'latin1')
  return isUtf8(bytes) ? bytes.toString() : header
}

export const isRedirect = (status: number): boolean => [301, 302, 303, 307, 308].includes(status)
export const maxRedirects = 10

/** In bytes. Large answers are decompressed much faster than with the default size. */
const chunkSize = 256 * 1024

/** The body, decompressed. */
export async function* readBody(
  response: IncomingMessage,
  onProgress?: (received: number, total: number | undefined) => void,
): AsyncGenerator<Buffer, void> {
  const total = Number(response.headers['content-length']) || undefined
  let length = 0
  async function* received() {
    for await (const part of response as AsyncIterable<Buffer>) {
      length += part.length
      onProgress?.(length, total)
      yield part
    }
  }
  const isCompressed = /^(x-)?gzip$/i.test(response.headers['content-encoding'] ?? '')
  try {
    yield* isCompressed ? pipeline(received, createGunzip({ chunkSize }), () => {}) : received()
  } catch (error) {
    const isUnreadable = (error as NodeJS.ErrnoException).code?.startsWith('Z_')
    if (isUnreadable && length === 0) return // The body is empty, although it was announced as compressed.
    throw httpFailure(isUnreadable ? 'unknown' : 'connection', error)
  }
}

/** Passes a body on, and throws once it is longer than `maxBytes`. */
export async function* limitBody(
  body: AsyncIterable<Uint8Array>,
  maxBytes = defaultMaxBytes,
): AsyncGenerator<Uint8Array, void> {
  let length = 0
  for await (const part of body) {
    length += part.length
    if (length > maxBytes) {
      throw httpFailure('unknown', new Error(`The answer is longer than ${maxBytes} bytes`))
    }
    yield part
  }
}

/** A small answer can unpack to more than any disk holds. */
const defaultMaxBytes = 64 * 1024 * 1024

/** Returns the whole body. Throws when it is longer than `maxBytes`. */
export async function collect(
  body: AsyncIterable<Uint8Array>,
  maxBytes?: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array[] = []
  for await (const part of limitBody(body, maxBytes)) parts.push(part)
  // The page gets a plain `Uint8Array`, not Node's `Buffer`.
  return new Uint8Array(Buffer.concat(parts))
}
