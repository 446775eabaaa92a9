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

/** Node reads each byte as one character, but servers write names in UTF-8. */
export function toText(header: string): string {
  const bytes = Buffer.from(header, 'latin1')
  return isUtf8(bytes) ? bytes.toString() : header
}

export const isRedirect = (status: number): boolean => [301, 302, 303, 307, 308].includes(status)
export const mostRedirects = 10

/** In bytes. Large answers are inflated much faster than by the usual parts. */
const chunkSize = 256 * 1024

/** The body as it was before it was compressed for its way. */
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
    if (isUnreadable && length === 0) return // Nothing came, and nothing was compressed.
    throw httpFailure(isUnreadable ? 'unknown' : 'connection', error)
  }
}

/** The same body, which fails when it has more than so many bytes. */
export async function* limited(
  body: AsyncIterable<Uint8Array>,
  longest = Infinity,
): AsyncGenerator<Uint8Array, void> {
  let length = 0
  for await (const part of body) {
    length += part.length
    if (length > longest) {
      throw httpFailure('unknown', new Error(`The answer is longer than ${longest} bytes`))
    }
    yield part
  }
}

/** The whole body, which may have so many bytes. */
export async function collect(
  body: AsyncIterable<Uint8Array>,
  longest = 64 * 1024 * 1024,
): Promise<Uint8Array<ArrayBuffer>> {
  const parts: Uint8Array[] = []
  for await (const part of limited(body, longest)) parts.push(part)
  // A plain array, as the page gets it.
  return new Uint8Array(Buffer.concat(parts))
}
