/*
 * Sends the core's own HTTP requests through sockets that the caller's `connect` opens, to time a
 * server or to fetch a file. Both tasks build an agent for the URL, send through it and destroy it
 * in the end, even after a failure. A download turns its errors into a `CoreFailure`, whereas a
 * measurement passes them on as they are.
 */
import { once } from 'node:events'
import type { IncomingMessage, OutgoingHttpHeaders } from 'node:http'
import type { Socket } from 'node:net'
import { callbackify } from 'node:util'
import { Agent, request as httpRequest } from '../../http/node-http.ts'
import { authenticationOf, hostOf, isWebUrl, portOf } from '../../http/web-address.ts'
import { CoreFailure } from '../core-failure.ts'
import type { Destination } from './destination.ts'
import { encrypt } from './dial.ts'

/** How to connect for the core's own requests. */
export interface RequestConnection {
  /**
   * Gets only a host and a port, so neither an address filter nor the limits for guests apply.
   */
  connect: (destination: Destination, signal: AbortSignal) => Promise<Socket>
  checkCertificate: boolean
  /** Aborts the request and its connection. */
  signal: AbortSignal
}

/** Milliseconds until a server answers; with `unified` those of a second request, which needs no handshakes. */
export async function measureDelay(
  address: string,
  unified: boolean,
  connection: RequestConnection,
): Promise<number> {
  const url = new URL(address)
  const agent = createAgent(url, connection)
  try {
    const measure = async () => {
      const started = performance.now()
      const answer = await ask(url, 'HEAD', {}, agent, connection.signal)
      // The answer has to be drained before the agent can use its only socket for the second
      // request.
      answer.resume()
      if (!answer.complete) await once(answer, 'end')
      // An answer within 0.3 ms would round to 0; it is reported as 1.
      return Math.max(1, Math.round(performance.now() - started))
    }
    const first = await measure()
    // If the first request takes 180 ms with its handshakes and the second 45 ms, the unified
    // delay is 45.
    return unified ? await measure() : first
  } finally {
    agent.destroy()
  }
}

/** Downloads a file. Throws a `CoreFailure` with the reason for the app. */
export async function download(
  address: string,
  userAgent: string,
  connection: RequestConnection,
): Promise<Buffer> {
  // Nothing here decompresses a body, so the server is asked for plain bytes. An empty user agent
  // leaves its header out.
  const headers = { 'accept-encoding': 'identity', ...(userAgent && { 'user-agent': userAgent }) }
  try {
    let url = parseWebAddress(address)
    // Allows five requests in all: the first and up to four redirects.
    for (let redirects = 0; redirects < 5; redirects++) {
      // An agent connects only to the host of its URL, so each redirect needs a new one.
      const agent = createAgent(url, connection)
      try {
        const answer = await ask(url, 'GET', headers, agent, connection.signal)
        const { statusCode = 0 } = answer
        const { location } = answer.headers
        // Without `await`, `finally` would destroy the agent while the body is still being read.
        if (statusCode < 300) return await readBody(answer)
        if (statusCode >= 400 || !location) {
          const message = `The server answered ${statusCode}.`
          throw new CoreFailure('request_bad_response', message, { statusCode })
        }
        url = parseWebAddress(new URL(location, url).href)
      } finally {
        agent.destroy()
      }
    }
    throw requestFailure('The server sends the request in a circle.', 'connection')
  } catch (error) {
    throw toRequestFailure(error)
  }
}

function parseWebAddress(address: string): URL {
  const url = URL.parse(address)
  if (isWebUrl(url)) return url
  throw requestFailure('This is no web address.', 'connection')
}

/** Keeps one connection, so that a second request goes through the same. */
function createAgent(url: URL, { connect, checkCertificate, signal }: RequestConnection): Agent {
  const agent = new Agent({ keepAlive: true, maxSockets: 1 })
  const host = hostOf(url)
  const open = async () => {
    const socket = await connect({ host, port: portOf(url) }, signal)
    return url.protocol === 'https:' ? await encrypt(socket, host, checkCertificate) : socket
  }
  // Returning undefined makes the agent wait for `done`, which `callbackify` calls with the socket
  // or the error.
  agent.createConnection = (_options, done) => {
    if (done) callbackify(open)(done)
    return undefined
  }
  return agent
}

async function ask(
  url: URL,
  method: string,
  headers: OutgoingHttpHeaders,
  agent: Agent,
  signal: AbortSignal,
): Promise<IncomingMessage> {
  const request = httpRequest({
    agent,
    method,
    headers: { ...headers, ...authenticationOf(url), host: url.host },
    path: url.pathname + url.search,
    signal,
  })
  request.end()
  // There is no `error` event when the server switches to another protocol.
  const [answer] = await Promise.race([once(request, 'response'), once(request, 'close')])
  // `close` carries no arguments, so `answer` is undefined if it comes first. An `error` event
  // rejects the race instead.
  if (!answer) throw new Error('The server gave no answer')
  return answer
}

async function readBody(answer: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = []
  let length = 0
  for await (const part of answer as AsyncIterable<Buffer>) {
    length += part.length
    // Checked before the part is kept; a body of exactly 16,777,216 bytes still passes.
    if (length > maxBodyBytes) throw requestFailure('The answer is too long.', 'connection')
    parts.push(part)
  }
  return Buffer.concat(parts)
}

const maxBodyBytes = 16 * 1024 * 1024

function toRequestFailure(error: unknown): CoreFailure {
  if (error instanceof CoreFailure) return error
  const { name, code = '', message } = error as NodeJS.ErrnoException
  if (name === 'AbortError') return requestFailure('The server took too long.', 'timeout')
  if (code === 'ENOTFOUND' || code === 'EAI_AGAIN')
    return requestFailure('The name of the server has no address.', 'dns')
  // `CERT_HAS_EXPIRED` and `DEPTH_ZERO_SELF_SIGNED_CERT` count as `tls`, `ECONNREFUSED` as
  // `connection`. So does an error without a code.
  const aboutTls = /^(ERR_TLS|ERR_SSL|CERT_|UNABLE_TO|DEPTH_ZERO|SELF_SIGNED|EPROTO)/.test(code)
  return requestFailure(message, aboutTls ? 'tls' : 'connection')
}

function requestFailure(
  message: string,
  reason: 'timeout' | 'dns' | 'tls' | 'connection',
): CoreFailure {
  return new CoreFailure('request_error', message, { reason })
}
