import { once } from 'node:events'
import { isIP, type LookupFunction, type Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { callbackify } from 'node:util'
import type { DnsState } from '../../../device/core-protocol.ts'
import { request as httpRequest } from '../../http/node-http.ts'
import { basicAuthentication } from '../../http/web-address.ts'
import type { Section } from '../configuration/section.ts'
import { tls } from '../libraries.ts'
import { connectPourable, outliveWrites } from '../port/pour.ts'
import { askForConnection } from '../port/socks.ts'
import type { Routing } from '../routing.ts'
import { type Destination, Refusal } from './destination.ts'
import type { Resolver } from './resolver.ts'
import { isOnThisMachine } from './this-machine.ts'

/** The proxies of a configuration lead in a circle. */
export class DialerLoop extends Refusal {
  readonly path: readonly string[]

  constructor(path: readonly string[]) {
    super(`The proxies lead in a circle: ${path.join(' → ')}`)
    this.path = path
  }
}

/** In milliseconds. */
const connectLimit = 10_000
/** How long REJECT-DROP leaves a client without an answer, in milliseconds. */
const dropAfter = 30_000

/**
 * Opens a connection through a proxy or group. Aborting the signal ends the attempt, and later the connection; with it
 * goes every connection below.
 */
export class Dialer {
  routing: Pick<Routing, 'outbounds' | 'settings'>
  readonly #resolver: Resolver
  /** The proxies behind each socket that may have come back to the core's own port, by both ends. */
  readonly #own = new Map<string, readonly string[]>()

  constructor(routing: Routing, resolver: Resolver) {
    this.routing = routing
    this.#resolver = resolver
  }

  /** Fails when the client is the core itself: one of its proxies, or a destination, is its own port. */
  refuseSelf(client: Socket): void {
    if (this.#own.size === 0) return
    const { remoteAddress, remotePort, localAddress, localPort } = client
    const path = this.#own.get(endsOf(remoteAddress, remotePort, localAddress, localPort))
    if (path) throw new DialerLoop([...path, ...path.slice(0, 1)])
  }

  async dial(
    name: string,
    destination: Destination,
    signal: AbortSignal,
    path: readonly string[] = [],
  ): Promise<Socket> {
    const { proxy } = this.routing.outbounds.find(name)
    if (path.includes(proxy.name)) throw new DialerLoop([...path, proxy.name])
    const { options } = proxy
    const below = options.text('dialer-proxy', '')
    const reach = (next: Destination, initiator: DnsState['initiator']) =>
      below
        ? this.dial(below, next, signal, [...path, proxy.name])
        : this.#connect(next, initiator, signal, [...path, proxy.name])
    const reachServer = async () => {
      const server = { host: options.text('server'), port: options.port('port') }
      const socket = await reach(server, 'proxy')
      if (!options.flag('tls', false)) return socket
      const name = options.text('sni', options.text('servername', server.host))
      return await encrypt(socket, name, !options.flag('skip-cert-verify', false))
    }
    switch (proxy.type) {
      case 'direct':
        return await reach(destination, 'direct')
      case 'http':
      case 'socks5': {
        const server = await reachServer()
        const ask = proxy.type === 'http' ? askHttpProxy : askForConnection
        return await ask(server, await this.#toldTo(server, destination), options)
      }
      case 'reject-drop':
        await wait(dropAfter, undefined, { signal, ref: false })
        throw new Refusal(`${proxy.name} lets nothing through`)
      case 'reject':
      case 'compatible':
        throw new Refusal(`${proxy.name} lets nothing through`)
      default:
        throw new Error(`This core can’t speak ${proxy.type}`)
    }
  }

  /** A proxy on this machine would look a guest's name up by itself, and might arrive where no guest may. */
  async #toldTo(server: Socket, destination: Destination): Promise<Destination> {
    if (!destination.isGuest || isIP(destination.host) || !isOnThisMachine(server))
      return destination
    const [host] = await this.#addressesOf(destination, 'proxy')
    return { ...destination, host }
  }

  async #addressesOf(
    { host, allows = () => true }: Destination,
    initiator: DnsState['initiator'],
  ): Promise<[string, ...string[]]> {
    const [first, ...others] = (await this.#resolver.lookUp(host, initiator)).filter(allows)
    if (!first) throw new Refusal(`${host} has no address that may be dialled`)
    return [first, ...others]
  }

  async #connect(
    destination: Destination,
    initiator: DnsState['initiator'],
    signal: AbortSignal,
    path: readonly string[],
  ): Promise<Socket> {
    const { host, port } = destination
    const lookUp = async () => {
      const addresses = await this.#addressesOf(destination, initiator)
      return addresses.map((address) => ({ address, family: isIP(address) }))
    }
    const lookup: LookupFunction = (_name, _options, done) => callbackify(lookUp)(done)
    signal.throwIfAborted()
    const socket = connectPourable({ host, port, lookup, noDelay: true, allowHalfOpen: true })
    // Given the signal, the socket would make an error of its own at every ordinary end.
    signal.addEventListener('abort', () => socket.destroy(signal.reason))
    socket.on('error', leaveToReader)
    socket.setTimeout(connectLimit, () => socket.destroy(new Error('The host doesn’t answer')))
    await once(socket, 'connect')
    socket.setTimeout(0)
    if (port === this.routing.settings['mixed-port']) this.#remember(socket, path)
    return socket
  }

  #remember(socket: Socket, path: readonly string[]): void {
    const { localAddress, localPort, remoteAddress, remotePort } = socket
    const ends = endsOf(localAddress, localPort, remoteAddress, remotePort)
    this.#own.set(ends, path)
    socket.once('close', () => this.#own.delete(ends))
  }
}

const endsOf = (...ends: (string | number | undefined)[]) =>
  ends.join(' ').replaceAll('::ffff:', '')

export async function encrypt(
  socket: Socket,
  name: string,
  checkCertificate: boolean,
): Promise<Socket> {
  const encrypted = tls().connect({
    socket,
    // Else the certificate of an address would be held against the name of the proxy below.
    host: name,
    servername: isIP(name) ? '' : name,
    rejectUnauthorized: checkCertificate,
  })
  encrypted.on('error', leaveToReader)
  await once(encrypted, 'secureConnect')
  return outliveWrites(encrypted)
}

/** Whoever reads a socket is told of its failure. One that fails later, unread, must not end the core. */
export const leaveToReader = () => {}

async function askHttpProxy(
  socket: Socket,
  { host, port }: Destination,
  options: Section,
): Promise<Socket> {
  const authority = `${isIP(host) === 6 ? `[${host}]` : host}:${port}`
  const user = options.text('username', '')
  const credentials = basicAuthentication(user, options.text('password', ''))
  const request = httpRequest({
    createConnection: () => socket,
    method: 'CONNECT',
    path: authority,
    headers: {
      host: authority,
      ...(user && { 'proxy-authorization': credentials }),
      ...(options.section('headers').values as Record<string, string>),
    },
  })
  request.end()
  const [response, , early] = await once(request, 'connect')
  if (response.statusCode !== 200)
    throw new Error(`The proxy "${options.text('name')}" answered ${response.statusCode}`)
  if (early.length > 0) socket.unshift(early)
  return socket
}
