import { once } from 'node:events'
import type { AgentOptions, RequestOptions } from 'node:http'
import { connect, isIP, type Socket } from 'node:net'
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
import { type Addresses, connectToFirst, lookUp } from './happy-eyeballs.ts'
import { Agent, request } from './node-http.ts'
import { requirePublic, selectPublic } from './public-only.ts'
import { basicAuthentication, hostOf, portOf } from './web-address.ts'

/** How to connect for a request. */
export interface ConnectionOptions
  extends Pick<
    HttpRequest,
    'proxy' | 'acceptUntrusted' | 'onUntrusted' | 'connectTimeout' | 'publicOnly'
  > {
  readonly url: URL
  readonly signal: AbortSignal
}

export type AgentRequest = RequestOptions & { connection: ConnectionOptions }

/** A host that a process on this machine serves. */
export interface LocalOrigin {
  readonly port: number
  /** The root certificate that is trusted for it, as PEM text. */
  readonly root: string
}

/** Local hosts by their names. Requests wait while these are still starting. */
export type LocalOrigins =
  ReadonlyMap<string, LocalOrigin> | Promise<ReadonlyMap<string, LocalOrigin>>

/** Opens connections as each request asks, and reuses them for requests with the same options. */
export class HttpConnections extends Agent {
  readonly #localOrigins: LocalOrigins

  constructor(localOrigins: LocalOrigins, options: AgentOptions) {
    super(options)
    this.#localOrigins = localOrigins
  }

  /** Requests with the same name may share connections. */
  override getName(options: RequestOptions): string {
    const { url, proxy, acceptUntrusted, publicOnly } = (options as AgentRequest).connection
    return JSON.stringify([url.origin, proxy, acceptUntrusted, publicOnly])
  }

  override createConnection(
    options: RequestOptions,
    callback: (error: Error | null, socket?: Duplex) => void,
  ): undefined {
    const { connection } = options as AgentRequest
    callbackify(() => this.#connect(connection))(callback)
  }

  async #connect(options: ConnectionOptions): Promise<Socket> {
    const { url, proxy, publicOnly, connectTimeout = defaultConnectTimeoutMs } = options
    if (publicOnly) requirePublic(url)
    const [host, port] = [hostOf(url), portOf(url)]
    const late = AbortSignal.timeout(connectTimeout)
    const signal = AbortSignal.any([options.signal, late])
    const local = (await this.#localOrigins).get(host)
    try {
      const socket = local
        ? await dial('127.0.0.1', local.port, signal)
        : proxy && host !== '127.0.0.1'
          ? await tunnel(proxy, `${url.hostname}:${port}`, signal)
          : await dial(host, port, signal, publicOnly ? selectPublic : undefined)
      if (url.protocol !== 'https:') return socket
      const roots = local ? rootOf(local) : defaultRoots()
      return await encrypt(socket, { ...options, signal }, host, port, roots)
    } catch (error) {
      throw late.aborted ? httpFailure('connect-timeout') : error
    }
  }
}

const defaultConnectTimeoutMs = 20_000

async function dial(
  host: string,
  port: number,
  signal: AbortSignal,
  select = (addresses: Addresses) => addresses,
): Promise<Socket> {
  const open = (address: string) => connect({ host: address, port, noDelay: true })
  try {
    return await connectToFirst(lookUp(host).then(select), open, signal)
  } catch (error) {
    const { syscall } = error as NodeJS.ErrnoException
    throw httpFailure(syscall === 'getaddrinfo' ? 'dns' : 'connection', error)
  }
}

/** Opens a tunnel through an HTTP proxy. */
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
  { onUntrusted, acceptUntrusted, publicOnly, signal }: ConnectionOptions,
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
    // The certificate is checked below, to report its issuer.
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

/** Reads the root certificates ahead, since that blocks every other call, and would do so in the middle of a launch. */
export async function prepareRoots(localOrigins: LocalOrigins): Promise<void> {
  const played = await localOrigins
  if (played.size > 0) played.forEach(rootOf)
  else defaultRoots()
}

function rootOf({ root }: LocalOrigin): SecureContext {
  const context = localRoots.get(root) ?? createSecureContext({ ca: root })
  localRoots.set(root, context)
  return context
}

const localRoots = new Map<string, SecureContext>()

/** The system's root certificates, and those that come with Node for a system whose own are outdated. */
function defaultRoots(): SecureContext {
  roots ??= createSecureContext({
    ca: [...new Set([...getCACertificates('system'), ...getCACertificates('default')])],
  })
  return roots
}

let roots: SecureContext | undefined

interface Opening extends NodeJS.EventEmitter {
  destroy(): unknown
}

/** Waits for the event with which a connection is open, and destroys one that fails to open. */
async function opened(opening: Opening, event: string, signal: AbortSignal): Promise<any[]> {
  // Destroying a half-open connection may emit an error, which is of no use.
  opening.on('error', () => {})
  try {
    return await once(opening, event, { signal })
  } catch (error) {
    opening.destroy()
    throw error
  }
}
