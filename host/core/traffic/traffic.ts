import { isIP, type Socket } from 'node:net'
import { domainToASCII } from 'node:url'
import type {
  CoreEvent,
  CoreLogLevel,
  CoreOptions,
  DelayState,
} from '../../../device/core-protocol.ts'
import type { Settings } from '../configuration/configuration.ts'
import type { Delays } from '../delays.ts'
import type { Provider } from '../providers.ts'
import type { Route, Routing } from '../routing.ts'
import { uptimeMs } from '../uptime.ts'
import { Bounds } from './bounds.ts'
import { Connection, Connections } from './connections.ts'
import { type Destination, Refusal } from './destination.ts'
import { Dialer, DialerLoop } from './dial.ts'
import { download, measureDelay, type RequestConnection } from './request.ts'
import { Resolver } from './resolver.ts'

/** Connects clients to their destinations as the routing says, and makes the core's own requests. */
export class Traffic {
  readonly connections = new Connections()
  readonly resolver: Resolver
  bounds = new Bounds()
  readonly #tell: (event: CoreEvent) => void
  #routing: Routing
  #mode: Settings['mode']
  #options: CoreOptions = {}
  readonly #dialer: Dialer
  readonly #delays: Delays

  constructor(routing: Routing, delays: Delays, tell: (event: CoreEvent) => void) {
    this.#tell = tell
    this.#delays = delays
    this.resolver = new Resolver((data) => tell({ type: 'dns', data }))
    this.#routing = routing
    this.#mode = routing.settings.mode
    this.#dialer = new Dialer(routing, this.resolver)
  }

  get routing(): Routing {
    return this.#routing
  }

  get options(): CoreOptions {
    return this.#options
  }

  /** Replaces the routing for new connections. Open ones go on, but none that left directly outlives its mode. */
  use(routing: Routing, options: CoreOptions): void {
    const { mode } = routing.settings
    if (mode !== this.#mode) this.connections.endDirect()
    this.#mode = mode
    this.#options = options
    this.#routing = routing
    this.#dialer.routing = routing
    this.resolver.ipv6 = routing.settings.ipv6
    routing.outbounds.testUrl = options['test-url'] ?? ''
  }

  /** Connects to the destination as the rules say, and lets `use` relay the traffic. Ends when the client disconnects. */
  async carry(
    { host, port }: Destination,
    client: Socket,
    use: (remote: Socket) => Promise<void>,
  ): Promise<void> {
    const { destination, route } = await this.#findWay({ host: normalizeHost(host), port }, client)
    const connection = new Connection(describe(destination, client, route), isProxied(route))
    const end = () => connection.end()
    client.once('close', end)
    this.connections.add(connection)
    try {
      if (client.destroyed) connection.end()
      this.#dialer.refuseSelf(client)
      const remote = await this.#dialer.dial(route.outbound, destination, connection.signal)
      connection.follow(client, remote)
      this.#tell({ type: 'request', data: connection.state })
      await use(remote)
      this.#tell({ type: 'requestTraffic', data: connection.state })
    } catch (error) {
      if (!connection.signal.aborted) this.#report(error, destination, route)
      throw error
    } finally {
      client.off('close', end)
      this.connections.remove(connection)
      connection.end()
    }
  }

  async #findWay(asked: Destination, client: Socket) {
    try {
      for (;;) {
        const routing = this.#routing
        const { settings } = routing
        const destination = this.bounds.admit(asked, client)
        const route = (await this.bounds.passesLines(destination, client))
          ? routing.pastLines
          : await routing.find(destination, this.resolver)
        // Searches again if either has changed: this connection isn't registered yet, so it wasn't ended with the others.
        if (routing === this.#routing && settings === routing.settings)
          return { destination, route }
      }
    } catch (error) {
      const level = error instanceof Refusal ? 'info' : 'warning'
      this.log(level, `No way for ${asked.host}: ${(error as Error).message}`)
      throw error
    }
  }

  #report(error: unknown, { host, port }: Destination, { chain }: Route): void {
    const isLoop = error instanceof DialerLoop
    if (isLoop) this.#tell({ type: 'dialerLoop', data: [...error.path] })
    const reason = error instanceof Error ? error.message : String(error)
    // A rule that rejects is no error.
    const level = error instanceof Refusal && !isLoop ? 'info' : 'warning'
    this.log(level, `${host}:${port} through ${chain.join(' ← ')}: ${reason}`)
  }

  log(level: Exclude<CoreLogLevel, 'silent'>, text: string): void {
    const { 'log-level': wanted } = this.#routing.settings
    if (logLevels.indexOf(level) >= logLevels.indexOf(wanted))
      this.#tell({ type: 'log', data: { LogLevel: level, Payload: text } })
  }

  /** Measures how long the server at the URL takes to answer through a proxy or group. */
  async test(name: string, url: string, timeout: number): Promise<DelayState> {
    const { outbounds, settings } = this.#routing
    const signal = AbortSignal.timeout(timeout)
    const connect: RequestConnection['connect'] = (destination) =>
      this.#dialer.dial(name, destination, signal)
    const measure = () =>
      measureDelay(url, settings['unified-delay'], this.#connectWith(connect, signal)).catch(() =>
        signal.aborted ? -1 : -2,
      )
    const value = await this.#delays.measure(outbounds.find(name).proxy, url, measure)
    return { name, url, value }
  }

  /** Runs due tests and updates. Called every second while the port is open. */
  passSecond(): void {
    this.connections.passSecond()
    const now = uptimeMs()
    void this.#testAll(this.#routing.outbounds.takeDueTests(now))
    for (const provider of this.#routing.providers.all)
      if (provider.isDue(now))
        this.updateProvider(provider, true).catch((error) =>
          this.log('warning', `${provider.name} can’t be updated: ${error.message}`),
        )
  }

  async #testAll(tests: readonly { name: string; url: string }[]): Promise<void> {
    const rest = tests.values()
    const timeout = this.#options['delay-test-timeout'] ?? 5000
    const testOneByOne = async () => {
      for (const { name, url } of rest) {
        // Throws when the proxy was removed meanwhile, by a new configuration or provider update.
        const data = await this.test(name, url, timeout).catch(() => undefined)
        if (data) this.#tell({ type: 'delay', data })
      }
    }
    await Promise.all(Array.from({ length: testsAtOnce }, testOneByOne))
  }

  async updateProvider(provider: Provider, connected: boolean): Promise<void> {
    const { routing } = this
    await provider.update((url) => this.download(url, connected))
    routing.takeProvided()
    this.#tell({ type: 'loaded', data: provider.name })
  }

  /** Downloads a provider's file or rule set: by the rules while connected, else directly. */
  async download(url: string, connected: boolean): Promise<Buffer> {
    const signal = AbortSignal.timeout(downloadTimeoutMs)
    const connect: RequestConnection['connect'] = async (destination) => {
      const route = connected && (await this.#routing.find(destination, this.resolver))
      // A group that still waits for its proxies can't carry the download of them.
      const outbound = route && route.proxy.type !== 'compatible' ? route.outbound : 'DIRECT'
      return await this.#dialer.dial(outbound, destination, signal)
    }
    return await download(
      url,
      this.#routing.settings['global-ua'],
      this.#connectWith(connect, signal),
    )
  }

  #connectWith(connect: RequestConnection['connect'], signal: AbortSignal): RequestConnection {
    return { connect, signal, checkCertificate: !this.#options['skip-cert-verify'] }
  }
}

const logLevels: readonly CoreLogLevel[] = ['debug', 'info', 'warning', 'error', 'silent']

const testsAtOnce = 16
const downloadTimeoutMs = 20_000

/** Normalizes a host, so that rules, resolver and proxies read it alike: "A.com." is "a.com", "127.1" an IP address. */
function normalizeHost(host: string): string {
  const name = isIP(host) ? host : domainToASCII(host).replace(/\.$/, '')
  // A DNS name has 253 characters at most. Any longer text would fill the log.
  if (name.length > 253 || name.split('.').includes(''))
    throw new Refusal(`"${host}" is no name of a host`)
  return name
}

const isProxied = ({ proxy }: Route) => proxy.type !== 'direct'

function describe(
  { host, port }: Destination,
  client: Socket,
  { chain, rule, rulePayload }: Route,
): Connection['about'] {
  const isAddress = isIP(host) > 0
  return {
    metadata: {
      network: 'tcp',
      sourceIP: client.remoteAddress ?? '',
      sourcePort: String(client.remotePort ?? ''),
      destinationIP: isAddress ? host : '',
      destinationPort: String(port),
      host: isAddress ? '' : host,
    },
    chains: chain,
    rule,
    rulePayload,
  }
}
