import { hash, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import type { IncomingMessage } from 'node:http'
import type { Socket } from 'node:net'
import { pipeline } from 'node:stream/promises'
import { createServer } from '../http/node-http.ts'
import { CoreFailure } from './core-failure.ts'
import { type Destination, leaveToReader, Refusal } from './dial.ts'
import { pour } from './pour.ts'
import { readStart } from './read-start.ts'
import { acceptSocksClient, answerSocksClient, socksReply, socksVersion } from './socks.ts'
import { turnAway } from './turn-away.ts'

export interface MixedPortOptions {
  port: number
  /** Listens on every address of the machine, not only on 127.0.0.1. */
  allowLan: boolean
  /** Each "user:password"; everybody may connect when there is none. */
  authentication: () => readonly string[]
  /**
   * Opens a connection for the client and lets `use` carry its traffic. The connection ends with the client, or when
   * `use` has ended. Fails when there is no way to the destination.
   */
  carry: (
    destination: Destination,
    client: Socket,
    use: (remote: Socket) => Promise<void>,
  ) => Promise<void>
}

/** Speaks HTTP and SOCKS5 on one port. Fails at once when it can't have the port. */
export async function openMixedPort({
  port,
  allowLan,
  authentication,
  carry,
}: MixedPortOptions): Promise<AsyncDisposable> {
  const clients = new Set<Socket>()
  const admits = (credentials: string) =>
    authentication().length === 0 || authentication().some((known) => isSame(known, credentials))

  const server = createServer({
    headersTimeout: handshakeLimit,
    connectionsCheckingInterval: handshakeLimit / 2,
    requestTimeout: 0,
  })
  // The first answer takes over the client's connection.
  server.maxRequestsPerSocket = 1
  server.on('connect', (request, client: Socket, early) => {
    const refuse = (status: string, headers = '') =>
      turnAway(client, `HTTP/1.1 ${status}\r\n${headers}Content-Length: 0\r\n\r\n`)
    if (!admits(credentialsOf(request)))
      return refuse(signInStatus, `${signInHeader.join(': ')}\r\n`)
    const destination = parseAuthority(request.url ?? '', 443)
    if (!destination) return refuse('400 Bad Request')
    if (early.length > 0) client.unshift(early)
    carry(destination, client, async (remote) => {
      client.write('HTTP/1.1 200 Connection established\r\n\r\n')
      await relay(client, remote)
    }).catch((error) => refuse(statusOf(error)))
  })
  server.on('request', (request, response) => {
    const refuse = (status: string, ...headers: string[]) =>
      response.writeHead(Number(status.slice(0, 3)), headers).end()
    if (!admits(credentialsOf(request))) return refuse(signInStatus, ...signInHeader)
    const [, authority = '', path = ''] =
      /^http:\/\/(?:[^/?#]*@)?([^/?#]+)(.*)$/i.exec(request.url ?? '') ?? []
    const destination = parseAuthority(authority, 80)
    if (!destination) return refuse('400 Bad Request')
    carry(destination, request.socket, (remote) =>
      forward(request, authority, path.startsWith('/') ? path : `/${path}`, remote),
    ).catch((error) => refuse(statusOf(error)))
  })

  const acceptSocks = async (client: Socket, deadline: NodeJS.Timeout) => {
    const needsPassword = authentication().length > 0
    const destination = await acceptSocksClient(
      client,
      needsPassword ? (user, password) => admits(`${user}:${password}`) : undefined,
    )
    clearTimeout(deadline)
    if (!destination) return
    await carry(destination, client, async (remote) => {
      answerSocksClient(client, socksReply.granted)
      await relay(client, remote)
    }).catch((error) => answerSocksClient(client, replyOf(error)))
  }

  // The first byte tells the protocols apart. The server's own listener speaks HTTP.
  const [acceptHttp] = server.listeners('connection')
  server.removeAllListeners('connection')
  server.on('connection', (client: Socket) => {
    clients.add(client)
    client.once('close', () => clients.delete(client))
    client.on('error', leaveToReader)
    client.setKeepAlive(true, 60_000)
    client.setNoDelay(true)
    // Its half of the connection may stay open after everything was said.
    client.once('finish', () => client.setTimeout(halfOpenLimit, () => client.destroy()))
    const deadline = setTimeout(() => client.destroy(), handshakeLimit)
    client.once('close', () => clearTimeout(deadline))
    client.once('readable', () => {
      const start: Buffer | null = client.read()
      if (!start) return client.destroy()
      client.unshift(start)
      if (start[0] === socksVersion) acceptSocks(client, deadline).catch(() => client.destroy())
      else {
        clearTimeout(deadline)
        acceptHttp?.call(server, client)
      }
    })
  })

  server.listen(allowLan ? { port } : { port, host: '127.0.0.1' })
  try {
    await once(server, 'listening')
  } catch (error) {
    throw toPortFailure(error, port)
  }
  // A client that could not be accepted, because there are too many.
  server.on('error', leaveToReader)
  return {
    async [Symbol.asyncDispose]() {
      const closed = once(server, 'close')
      server.close()
      for (const client of clients) client.destroy()
      await closed
    },
  }
}

/** For a client to say what it wants, in milliseconds. */
const handshakeLimit = 10_000
/** For the second half of a connection whose first half has ended, in milliseconds without traffic. */
const halfOpenLimit = 60_000

const signInStatus = '407 Proxy Authentication Required'
const signInHeader = ['Proxy-Authenticate', 'Basic realm="Torvane"']

function toPortFailure(error: unknown, port: number): CoreFailure {
  const { code, message } = error as NodeJS.ErrnoException
  const why = code === 'EADDRINUSE' ? 'another program uses it' : message
  return new CoreFailure('port_unavailable', `Port ${port} can’t be opened: ${why}.`)
}

function isSame(known: string, given: string): boolean {
  return timingSafeEqual(hash('sha256', known, 'buffer'), hash('sha256', given, 'buffer'))
}

function credentialsOf({ headers }: IncomingMessage): string {
  const [, encoded = ''] = /^Basic +(\S+)$/i.exec(headers['proxy-authorization'] ?? '') ?? []
  return Buffer.from(encoded, 'base64').toString()
}

/** Reads "example.com:443" and "[::1]:443". */
function parseAuthority(authority: string, defaultPort: number): Destination | undefined {
  const [, bracketed, plain, port = defaultPort] =
    /^(?:\[([^\]]+)\]|([^:@[\]]+))(?::(\d{1,5}))?$/.exec(authority) ?? []
  const host = bracketed ?? plain
  if (host && Number(port) < 65536) return { host, port: Number(port) }
}

function statusOf(error: unknown): string {
  return error instanceof Refusal ? '403 Forbidden' : '502 Bad Gateway'
}

function replyOf(error: unknown): (typeof socksReply)[keyof typeof socksReply] {
  if (error instanceof Refusal) return socksReply.notAllowed
  const { code } = error as NodeJS.ErrnoException
  if (code === 'ENOTFOUND') return socksReply.hostUnreachable
  return code === 'ECONNREFUSED' ? socksReply.refused : socksReply.failed
}

/** Carries bytes both ways until both have ended, or one side fails. */
async function relay(client: Socket, remote: Socket): Promise<void> {
  client.once('end', () => remote.setTimeout(halfOpenLimit, () => remote.destroy()))
  client.pipe(remote)
  await giveBack(remote, client)
}

/** Carries what comes back, until the client's connection has closed. */
async function giveBack(remote: Socket, client: Socket): Promise<void> {
  remote.once('close', () => (remote.readableEnded ? client.destroySoon() : client.destroy()))
  pour(remote, client)
  if (!client.closed) await once(client, 'close')
}

/**
 * Sends one request on. The answer comes back as it is, and the connection ends with it: to read a large answer apart
 * and write it again costs more than all the rest.
 */
async function forward(
  request: IncomingMessage,
  authority: string,
  path: string,
  remote: Socket,
): Promise<void> {
  const { method, httpVersion, headers, rawHeaders, socket: client } = request
  // The rules have judged the address, so the server must not be asked for another host.
  const fields = rawHeaders.flatMap((name, at) =>
    at % 2 === 0 && !/^host$/i.test(name) ? [`${name}: ${rawHeaders[at + 1]}`] : [],
  )
  const start = [`${method} ${path} HTTP/${httpVersion}`, `Host: ${authority}`]
  remote.write(writeHead([...start, ...fields]), 'latin1')
  const body = headers['transfer-encoding']
    ? inChunks(request)
    : headers['content-length'] && request
  // A server may answer before it has read everything, and then it is the answer that counts.
  if (body) pipeline(body, remote, { end: false }).catch(leaveToReader)
  for (let isLast = false; !isLast; ) {
    const head = (await readStart(remote, findEndOfHead)).toString('latin1')
    isLast = !/^HTTP\/1\.\d 1/.test(head)
    // A small answer leaves in one piece.
    client.cork()
    client.write(writeHead(head.trimEnd().split('\r\n')), 'latin1')
    if (isLast && remote.readableLength > 0) client.write(remote.read() as Buffer)
    client.uncork()
  }
  remote.once('end', () => client.destroySoon())
  await giveBack(remote, client)
}

async function* inChunks(body: AsyncIterable<Buffer>): AsyncGenerator<string | Buffer> {
  for await (const part of body) yield* [`${part.length.toString(16)}\r\n`, part, '\r\n']
  yield '0\r\n\r\n'
}

function findEndOfHead(bytes: Buffer): number {
  const end = bytes.indexOf('\r\n\r\n')
  if (end < 0 && bytes.length > longestHead) throw new Error('The answer has no end to its headers')
  return end < 0 ? end : end + 4
}

const longestHead = 64 * 1024

/** Leaves out what speaks of the connection between two neighbours, and ends ours with this exchange. */
function writeHead([start, ...fields]: string[]): string {
  const kept = fields.filter((field) => !betweenNeighbours.test(field))
  return [start, ...kept, 'Connection: close', '', ''].join('\r\n')
}

const betweenNeighbours = /^(connection|keep-alive|proxy-[a-z]+|te|upgrade|expect):/i
