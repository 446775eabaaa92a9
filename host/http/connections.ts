import { once } from 'node:events'
import type { AgentOptions, RequestOptions } from 'node:http'
import { connect, isIP, type LookupFunction, type Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import {
  connect as connectSecurely,
  createSecureContext,
  getCACertificates,
  type SecureContext,
} from 'node:tls'
import { callbackify } from 'node:util'
import type { HttpProxy, HttpRequest } from '../../device/http.ts'
import { httpFailure } from './failure.ts'
import { Agent, request } from './node-http.ts'
import { lookUpPublic, requirePublic } from './public-only.ts'
import { basicAuthentication, hostOf, portOf } from './web-address.ts'

/** The way of a request to its server. */
export interface Way
  extends Pick<
    HttpRequest,
    'proxy' | 'acceptUntrusted' | 'onUntrusted' | 'connectTimeout' | 'publicOnly'
  > {
  readonly url: URL
  readonly signal: AbortSignal
}

export type RequestWithWay = RequestOptions & { way: Way }

/** A host that a process on this machine serves. */
export interface LocalOrigin {
  readonly port: number
  /** The root of its certificate, as PEM text. */
  readonly root: string
}

/** By their names. While they are still coming up, requests wait. */
export type LocalOrigins =
  ReadonlyMap<string, LocalOrigin> | Promise<ReadonlyMap<string, LocalOrigin>>

/** Makes connections for requests, each by the request's own way, and keeps them for others that go the same. */
export class HttpConnections extends Agent {
  readonly #localOrigins: LocalOrigins

  constructor(localOrigins: LocalOrigins, options: AgentOptions) {
    super(options)
    this.#localOrigins = localOrigins
  }

  /** Requests with the same name may share connections. */
  override getName(options: RequestOptions): string {
    const { url, proxy, acceptUntrusted, publicOnly } = (options as RequestWithWay).way
    return JSON.stringify([url.origin, proxy, acceptUntrusted, publicOnly])
  }

  override createConnection(
    options: RequestOptions,
    callback: (error: Error | null, socket?: Duplex) => void,
  ): undefined {
    callbackify((way: Way) => this.#connect(way))((options as RequestWithWay).way, callback)
  }

  async #connect(way: Way): Promise<Socket> {
    const { url, proxy, publicOnly, connectTimeout = usualConnectTimeout } = way
    if (publicOnly) requirePublic(url)
    const [host, port] = [hostOf(url), portOf(url)]
    const late = AbortSignal.timeout(connectTimeout)
    const signal = AbortSignal.any([way.signal, late])
    const local = (await this.#localOrigins).get(host)
    try {
      const socket = local
        ? await dial('127.0.0.1', local.port, signal)
        : proxy && host !== '127.0.0.1'
          ? await tunnel(proxy, `${url.hostname}:${port}`, signal)
          : await dial(host, port, signal, publicOnly ? lookUpPublic : undefined)
      if (url.protocol !== 'https:') return socket
      const roots = local ? rootOf(local) : usualRoots()
      return await encrypt(socket, { ...way, signal }, host, port, roots)
    } catch (error) {
      throw late.aborted ? httpFailure('connect-timeout') : error
    }
  }
}

/** In milliseconds. */
const usualConnectTimeout = 20_000

async function dial(
  host: string,
  port: number,
  signal: AbortSignal,
  lookup?: LookupFunction,
): Promise<Socket> {
  const socket = connect({ host, port, lookup, noDelay: true })
  try {
    await opened(socket, 'connect', signal)
    return socket
  } catch (error) {
    const { syscall } = error as NodeJS.ErrnoException
    throw httpFailure(syscall === 'getaddrinfo' ? 'dns' : 'connection', error)
  }
}

/** A connection that a proxy carries to the destination. */
async function tunnel(
  { host, port, user, password = '' }: HttpProxy,
  destination: string,
  signal: AbortSignal,
): Promise<Socket> {
  const headers = {
    host: destination,
    ...(user && { 'proxy-authorization': basicAuthentication(user, password) }),
  }
  const options = { host, port, method: 'CONNECT', path: destination, headers, agent: false }
  const asked = request(options).end()
  try {
    const [answer, socket, early] = await opened(asked, 'connect', signal)
    if (answer.statusCode === 200) {
      socket.unshift(early)
      return socket
    }
    socket.destroy()
    throw new Error(`The proxy refused the connection (${answer.statusCode})`)
  } catch (error) {
    throw httpFailure('connection', error)
  }
}

async function encrypt(
  plain: Socket,
  { onUntrusted, acceptUntrusted, publicOnly, signal }: Way,
  host: string,
  port: number,
  secureContext: SecureContext,
): Promise<Socket> {
  const socket = connectSecurely({
    socket: plain,
    host,
    servername: isIP(host) ? '' : host,
    secureContext,
    ALPNProtocols: ['http/1.1'],
    // The certificate is judged below, where its issuer can be told.
    rejectUnauthorized: false,
  })
  try {
    await opened(socket, 'secureConnect', signal)
  } catch (error) {
    throw httpFailure('tls', error)
  }
  if (socket.authorized) return socket
  const issuer = socket.getPeerX509Certificate()?.issuer.replaceAll('\n', ', ') ?? 'nobody'
  onUntrusted?.({ host, port, issuer })
  if (acceptUntrusted && !publicOnly) return socket
  socket.destroy()
  throw httpFailure('certificate', new Error(String(socket.authorizationError)))
}

/** Reading certificates holds up every other call: better now than in the middle of a page's launch. */
export async function prepareRoots(localOrigins: LocalOrigins): Promise<void> {
  const played = await localOrigins
  if (played.size > 0) played.forEach(rootOf)
  else usualRoots()
}

function rootOf({ root }: LocalOrigin): SecureContext {
  const context = localRoots.get(root) ?? createSecureContext({ ca: root })
  localRoots.set(root, context)
  return context
}

const localRoots = new Map<string, SecureContext>()

/** Those of the system, and those that came with the app for a system whose own are old. */
function usualRoots(): SecureContext {
  roots ??= createSecureContext({
    ca: [...new Set([...getCACertificates('system'), ...getCACertificates('default')])],
  })
  return roots
}

let roots: SecureContext | undefined

interface Opening extends NodeJS.EventEmitter {
  destroy(): unknown
}

/** Waits for the event that tells that something is open. What does not open is closed. */
async function opened(opening: Opening, event: string, signal: AbortSignal): Promise<any[]> {
  // Closing what is half open may fail, and nobody wants to know.
  opening.on('error', () => {})
  try {
    return await once(opening, event, { signal })
  } catch (error) {
    opening.destroy()
    throw error
  }
}
