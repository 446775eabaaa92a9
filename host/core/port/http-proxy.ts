import type { Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { type Destination, Refusal } from '../traffic/destination.ts'
import {
  type Head,
  isWellFormed,
  readAnswerHead,
  readHead,
  readUntil,
  valuesOf,
  writeHead,
} from './http-head.ts'
import { readStart } from './read-start.ts'
import { closeAfter, giveBack, passEnd, relay, turnAway, type Wish } from './relay.ts'

/**
 * Reads the one request of a client: for a tunnel, or for a page. Gives nothing when it was turned away. What two
 * servers might read in two ways is no request.
 */
export async function acceptHttpClient(
  client: Socket,
  /** Whether this "user:password" may connect; missing when everybody may. */
  admits: ((credentials: string) => boolean) | undefined,
): Promise<Wish | undefined> {
  const answer = (status: string, ...fields: string[]): undefined => {
    const lines = [`HTTP/1.1 ${status}`, ...fields, 'Content-Length: 0', 'Connection: close']
    turnAway(client, `${lines.join('\r\n')}\r\n\r\n`)
  }
  const refuse = (error: unknown) =>
    answer(error instanceof Refusal ? '403 Forbidden' : '502 Bad Gateway')

  const head = await readHead(client)
  const [, method, target = '', version] = requestLine.exec(head.start) ?? []
  if (!method || !isWellFormed(head)) return answer(badRequest)
  if (admits && !admits(credentialsOf(head)))
    return answer('407 Proxy Authentication Required', 'Proxy-Authenticate: Basic realm="Torvane"')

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
    // The rules have judged the address, so the server must not be asked for another host.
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

/** A number of bytes, or chunks that each tell their own. */
type Body = number | 'chunked'

/** Nothing when the head leaves in doubt where the body ends. */
function bodyOf(head: Head): Body | undefined {
  const lengths = valuesOf(head, 'content-length')
  const encodings = valuesOf(head, 'transfer-encoding')
  if (lengths.length + encodings.length > 1) return
  const [[length = '0'], [encoding]] = [lengths, encodings]
  if (encoding !== undefined) return /^chunked$/i.test(encoding) ? 'chunked' : undefined
  if (/^\d{1,15}$/.test(length)) return Number(length)
}

/**
 * Sends one request on. The answer comes back as it is, and the connection ends with it: to read a large answer apart
 * and write it again costs more than all the rest.
 */
async function forward(request: Head, body: Body, client: Socket, remote: Socket): Promise<void> {
  writeHead(remote, request)
  let isSending = true
  const sending = sendBody(body, client, remote).then(
    () => {
      isSending = false
      // A further request may be meant for another server: it is read for nothing.
      passEnd(client.resume(), remote)
    },
    () => client.destroySoon(),
  )
  const head = await readFinalHead(request, client, remote)
  // A small answer leaves in one piece.
  client.cork()
  writeHead(client, head)
  if (remote.readableLength > 0) client.write(remote.read() as Buffer)
  client.uncork()
  const hangUp = async () => {
    // To close on what still arrives would reset the connection, and the client would lose an early answer.
    if (isSending) {
      client.end()
      await Promise.race([sending, wait(lingerLimit, undefined, { ref: false })])
    }
    closeAfter(remote, client)
  }
  remote.once('end', () => void hangUp())
  await giveBack(remote, client, hangUp)
}

/**
 * Of the interim answers, the client gets only the "100 Continue" that it has asked for: some clients take any other for
 * the final one.
 */
async function readFinalHead(request: Head, client: Socket, remote: Socket): Promise<Head> {
  let isAwaited = valuesOf(request, 'expect').length > 0
  for (let count = 0; count <= mostInterimAnswers; count++) {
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

/** A server that sends them without end would keep the core from all other connections. */
const mostInterimAnswers = 100

/** For the rest of a body that has been answered already, in milliseconds. */
const lingerLimit = 30_000

async function sendBody(body: Body, client: Socket, remote: Socket): Promise<void> {
  if (body !== 'chunked') return await sendBytes(body, client, remote)
  for (;;) {
    const [, size] = /^([\da-f]{1,12})(?:;.*)?\r\n$/i.exec(await readUntil(client, '\r\n')) ?? []
    if (!size) throw new Error('A chunk has no size')
    const length = Number.parseInt(size, 16)
    if (length === 0) return await send('0\r\n\r\n', remote)
    await send(`${size}\r\n`, remote)
    await sendBytes(length + '\r\n'.length, client, remote)
  }
}

async function sendBytes(length: number, client: Socket, remote: Socket): Promise<void> {
  for (let left = length; left > 0; ) {
    const part = await readStart(client, (bytes) => Math.min(left, bytes.length))
    left -= part.length
    await send(part, remote)
  }
}

/** Never fails: a server may answer before it has read everything, and then it is the answer that counts. */
const send = (bytes: string | Buffer, remote: Socket) =>
  new Promise<void>((resolve) => remote.write(bytes, () => resolve()))
