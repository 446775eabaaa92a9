import type { Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { type Destination, Refusal } from '../traffic/destination.ts'
import {
  type Head,
  isWellFormed,
  maxHeadBytes,
  readAnswerHead,
  readHead,
  valuesOf,
  writeHead,
} from './http-head.ts'
import { readStart } from './read-start.ts'
import { closeAfter, type ProxyRequest, passEnd, relay, relayAnswer, turnAway } from './relay.ts'

/**
 * Reads a client's only request: CONNECT, or one for a page. Returns undefined when it was refused, also because two
 * servers might parse it differently.
 */
export async function acceptHttpClient(
  client: Socket,
  /** Whether this "user:password" may connect; missing when everybody may. */
  admits: ((credentials: string) => boolean) | undefined,
): Promise<ProxyRequest | undefined> {
  const head = await readHead(client)
  const [, method, target = '', version] = requestLine.exec(head.start) ?? []
  const answer = (status: string, text = '', ...fields: string[]): undefined => {
    const length = `Content-Length: ${text.length}`
    const lines = [`HTTP/1.1 ${status}`, ...fields, length, 'Connection: close']
    turnAway(client, `${lines.join('\r\n')}\r\n\r\n${method === 'HEAD' ? '' : text}`)
  }
  const refuse = (error: unknown) => {
    // Either the site or the line may be at fault.
    if (!(error instanceof Refusal))
      return answer('502 Bad Gateway', 'Torvane got no answer. Another line may help.')
    return answer('403 Forbidden', error.advice)
  }

  if (!method || !isWellFormed(head)) return answer(badRequest)
  if (admits && !admits(credentialsOf(head)))
    return answer(
      '407 Proxy Authentication Required',
      '',
      'Proxy-Authenticate: Basic realm="Torvane"',
    )

  if (method === 'CONNECT') {
    const destination = parseAuthority(target, 443)
    const grant = (remote: Socket) => {
      client.write('HTTP/1.1 200 Connection established\r\n\r\n')
      return relay(client, remote)
    }
    return destination ? { destination, grant, refuse } : answer(badRequest)
  }

  const [, authority = '', path = ''] = /^http:\/\/(?:[^/?#]*@)?([^/?#]+)(.*)$/i.exec(target) ?? []
  const destination = parseAuthority(authority, 80)
  const body = bodyOf(head)
  if (!destination || body === undefined) return answer(badRequest)
  const request = {
    start: `${method} ${path.startsWith('/') ? '' : '/'}${path} ${version}`,
    // The rules have judged the URL's host, so the `Host` header must not name another one.
    fields: [`Host: ${authority}`, ...head.fields.filter((field) => !/^host:/i.test(field))],
  }
  return { destination, grant: (remote) => forward(request, body, client, remote), refuse }
}

const requestLine = /^([A-Z-]+) ([!-~\x80-\xff]+) (HTTP\/1\.[01])$/
const badRequest = '400 Bad Request'

function credentialsOf(head: Head): string {
  const [value = ''] = valuesOf(head, 'proxy-authorization')
  const [, encoded = ''] = /^Basic +(\S+)$/i.exec(value) ?? []
  return Buffer.from(encoded, 'base64').toString()
}

/** Reads "example.com:443" and "[::1]:443". */
function parseAuthority(authority: string, defaultPort: number): Destination | undefined {
  const [, bracketed, plain, port = defaultPort] =
    /^(?:\[([^\]]+)\]|([^:@[\]]+))(?::(\d{1,5}))?$/.exec(authority) ?? []
  const host = bracketed ?? plain
  if (host && Number(port) < 65536) return { host, port: Number(port) }
}

/** The length of a request body in bytes, or "chunked". */
type Body = number | 'chunked'

/** Whether the client can tell by the headers of an answer where its body ends. */
const hasLength = ({ fields }: Head): boolean =>
  fields.some((field) => /^(content-length:|transfer-encoding:.*chunked)/i.test(field))

/** Returns undefined when the headers are ambiguous about the end of the body. */
function bodyOf(head: Head): Body | undefined {
  const lengths = valuesOf(head, 'content-length')
  const encodings = valuesOf(head, 'transfer-encoding')
  if (lengths.length + encodings.length > 1) return
  const [[length = '0'], [encoding]] = [lengths, encodings]
  if (encoding !== undefined) return /^chunked$/i.test(encoding) ? 'chunked' : undefined
  if (/^\d{1,15}$/.test(length)) return Number(length)
}

/**
 * Forwards a request. The answer's body is relayed as it is, and the connection ends with it: to parse a large answer
 * and write it again costs more than all the rest.
 */
async function forward(request: Head, body: Body, client: Socket, remote: Socket): Promise<void> {
  writeHead(remote, request)
  let isSending = true
  const sending = sendBody(body, client, remote).then(
    () => {
      isSending = false
      // Further requests may be meant for another server, so they are read and dropped.
      passEnd(client.resume(), remote)
    },
    () => client.destroySoon(),
  )
  const head = await readFinalHead(request, client, remote)
  // Sends a small answer in one packet.
  client.cork()
  writeHead(client, head)
  if (remote.readableLength > 0) client.write(remote.read() as Buffer)
  client.uncork()
  const hangUp = async () => {
    // An answer without a length ends with the connection, so only a complete one may have an orderly end.
    if (client.writable && (remote.readableEnded || hasLength(head))) client.end()
    // Closing while data still arrives would reset the connection, and the client would lose an early answer.
    if (isSending) await Promise.race([sending, wait(lingerTimeoutMs, undefined, { ref: false })])
    closeAfter(remote, client)
  }
  remote.once('end', () => void hangUp())
  await relayAnswer(remote, client, hangUp)
}

/**
 * Of the interim answers, the client gets only the "100 Continue" that it has asked for: some clients take any other for
 * the final one.
 */
async function readFinalHead(request: Head, client: Socket, remote: Socket): Promise<Head> {
  let isAwaited = valuesOf(request, 'expect').length > 0
  for (let count = 0; count <= maxInterimAnswers; count++) {
    const head = await readAnswerHead(remote)
    const [, status = ''] = head.start.split(' ')
    if (!status.startsWith('1')) return head
    if (isAwaited && status === '100') {
      client.write('HTTP/1.1 100 Continue\r\n\r\n')
      isAwaited = false
    }
  }
  throw new Error('The server never comes to its answer')
}

/** A server that sends interim answers without end would keep the core from all other connections. */
const maxInterimAnswers = 100

/** How long the rest of a request body is still read after the answer has ended. */
const lingerTimeoutMs = 30_000

const sendBody = (body: Body, client: Socket, remote: Socket): Promise<void> =>
  body === 'chunked' ? sendChunks(client, remote) : sendBytes(body, client, remote)

/** Sends on at once what has arrived: single chunks may be as short as a byte, and hold up all other connections. */
async function sendChunks(client: Socket, remote: Socket): Promise<void> {
  /** The position of the next chunk. It may lie beyond what has arrived. */
  let next = 0
  let isComplete = false
  const findEnd = (bytes: Buffer): number => {
    while (next < bytes.length) {
      const end = bytes.indexOf('\r\n', next)
      if (end < 0 && bytes.length - next < maxHeadBytes) break
      const [, size] = chunkStart.exec(bytes.toString('latin1', next, end)) ?? []
      if (!size) throw new Error('A chunk has no size')
      const length = Number.parseInt(size, 16)
      isComplete = length === 0
      if (isComplete) return next
      next = end + length + 2 * '\r\n'.length
    }
    return Math.min(next, bytes.length) || -1
  }
  while (!isComplete) {
    const part = await readStart(client, findEnd)
    next -= part.length
    await send(isComplete ? Buffer.concat([part, lastChunk]) : part, remote)
  }
}

/** Matches the size of a chunk, and its extensions. */
const chunkStart = /^([\da-f]{1,12})(?:;[\t -~\x80-\xff]*)?$/i
/** Replaces the client's last chunk, which may have trailers. */
const lastChunk = Buffer.from('0\r\n\r\n')

async function sendBytes(length: number, client: Socket, remote: Socket): Promise<void> {
  for (let left = length; left > 0; ) {
    const part = await readStart(client, (bytes) => Math.min(left, bytes.length))
    left -= part.length
    await send(part, remote)
  }
}

/** Sends data to the server. Never rejects: a server may stop reading early, and still send its answer. */
const send = (bytes: Buffer, remote: Socket) =>
  new Promise<void>((resolve) => remote.write(bytes, () => resolve()))
