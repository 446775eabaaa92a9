import { once } from 'node:events'
import { isIP, type Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import type { DnsState } from '../../../device/core-protocol.ts'
import { type Addresses, connectToFirst } from '../../http/happy-eyeballs.ts'
import { request as httpRequest } from '../../http/node-http.ts'
import { basicAuthentication } from '../../http/web-address.ts'
import type { Section } from '../configuration/section.ts'
import { tls } from '../libraries.ts'
import { askForConnection } from '../port/socks.ts'
import { connectZeroCopy, deferWriteErrors } from '../port/zero-copy.ts'
import type { Routing } from '../routing.ts'
import { type Destination, Refusal } from './destination.ts'
import type { Resolver } from './resolver.ts'
import { connectForClient, isOnThisMachine } from './this-machine.ts'

/** The error for proxies that are reached through each other in a circle. */
export class DialerLoop extends Refusal {
  readonly path: readonly string[]

  constructor(path: readonly string[]) {
    super(`The proxies lead in a circle: ${path.join(' → ')}`)
    this.path = path
  }
}

const connectTimeoutMs = 10_000
/** How long REJECT-DROP leaves a client without an answer. */
const dropDelayMs = 30_000

/**
 * Opens connections through a proxy or group. Aborting the signal ends the attempt, and later the connection with all
 * connections to proxies that carry it.
 */
export class Dialer {
  routing: Pick<Routing, 'outbounds' | 'settings'>
  readonly #resolver: Resolver
  /** The proxies of each connection that may lead back to the core's own port, by the addresses of both its ends. */
  readonly #own = new Map<string, readonly string[]>()

  constructor(routing: Routing, resolver: Resolver) {
    this.routing = routing
    this.#resolver = resolver
  }

  /** Throws when the client is the core itself: one of its proxies, or a destination, is its own port. */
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
    const connect = (next: Destination, initiator: DnsState['initiator']) =>
      below
        ? this.dial(below, next, signal, [...path, proxy.name])
        : this.#connect(next, initiator, signal, [...path, proxy.name])
    const connectToProxy = async () => {
      const server = { host: options.text('server'), port: options.port('port') }
      const socket = await connect(server, 'proxy')
      if (!options.flag('tls', false)) return socket
      const name = options.text('sni', options.text('servername', server.host))
      return await encrypt(socket, name, !options.flag('skip-cert-verify', false))
    }
    switch (proxy.type) {
      case 'direct':
        return await connect(destination, 'direct')
      case 'http':
      case 'socks5': {
        const server = await connectToProxy()
        const ask = proxy.type === 'http' ? askHttpProxy : askForConnection
        return await ask(server, await this.#toldTo(server, destination), options)
      }
      case 'reject-drop':
        await wait(dropDelayMs, undefined, { signal, ref: false })
        throw new Refusal(`${proxy.name} lets nothing through`)
      case 'reject':
      case 'compatible':
        throw new Refusal(`${proxy.name} lets nothing through`)
      default:
        throw new Error(`This core can’t speak ${proxy.type}`)
    }
  }

  /** Resolves names for a proxy on this machine, which might else connect another device to a forbidden address. */
  async #toldTo(server: Socket, destination: Destination): Promise<Destination> {
    if (!destination.isGuest || !isOnThisMachine(server)) return destination
    const [host] = await this.#addressesOf(destination, 'proxy')
    return { ...destination, host }
  }

  async #addressesOf(
    { host, allows = () => true }: Destination,
    initiator: DnsState['initiator'],
  ): Promise<Addresses> {
    if (isIP(host)) return [host]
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
    const open = (address: string) => {
      const socket = connectZeroCopy({ host: address, port, noDelay: true, allowHalfOpen: true })
      // With the option `signal`, the socket would create an error at every ordinary end.
      signal.addEventListener('abort', () => socket.destroy(signal.reason))
      return socket.setTimeout(connectTimeoutMs, () =>
        socket.destroy(new Error('The host doesn’t answer')),
      )
    }
    const addresses = this.#addressesOf(destination, initiator)
    const socket =
      initiator === 'direct'
        ? await connectForClient(host, addresses, open, signal)
        : await connectToFirst(addresses, open, signal)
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
    // Without it, the certificate of an IP address would be checked against the name of the proxy that carries it.
    host: name,
    servername: isIP(name) ? '' : name,
    rejectUnauthorized: checkCertificate,
  })
  encrypted.on('error', ignoreError)
  await once(encrypted, 'secureConnect')
  return deferWriteErrors(encrypted)
}

/** A listener for errors, which reach the socket's reader anyway. Without it, an unread socket could end the core. */
export const ignoreError = () => {}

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
