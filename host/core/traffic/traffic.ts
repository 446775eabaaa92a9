import { isIP, type Socket } from 'node:net'
import { domainToASCII } from 'node:url'
import type {
  CoreEvent,
  CoreLogLevel,
  CoreOptions,
  DelayState,
} from '../../../device/core-protocol.ts'
import type { Provider } from '../providers.ts'
import type { Route, Routing } from '../routing.ts'
import { Bounds } from './bounds.ts'
import { Connection, Connections } from './connections.ts'
import { type Destination, Refusal } from './destination.ts'
import { Dialer, DialerLoop } from './dial.ts'
import { download, type Leaving, measureDelay } from './request.ts'
import { Resolver } from './resolver.ts'

/** Carries connections along the ways of a routing, and makes the core's own requests. */
export class Traffic {
  readonly connections = new Connections()
  readonly resolver: Resolver
  bounds = new Bounds()
  readonly #tell: (event: CoreEvent) => void
  #routing: Routing
  #options: CoreOptions = {}
  readonly #dialer: Dialer

  constructor(routing: Routing, tell: (event: CoreEvent) => void) {
    this.#tell = tell
    this.resolver = new Resolver((data) => tell({ type: 'dns', data }))
    this.#routing = routing
    this.#dialer = new Dialer(routing, this.resolver)
  }

  get routing(): Routing {
    return this.#routing
  }

  get options(): CoreOptions {
    return this.#options
  }

  /** New connections take the new ways; open ones go on. */
  use(routing: Routing, options: CoreOptions): void {
    this.#options = options
    this.#routing = routing
    this.#dialer.routing = routing
    this.resolver.ipv6 = routing.settings.ipv6
    routing.outbounds.testUrl = options['test-url'] ?? ''
  }

  /** Lets `use` carry a client's traffic to where the rules lead. The connection ends with the client. */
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
        const destination = this.bounds.admit(asked, client)
        const route = (await this.bounds.passesLines(destination, client))
          ? routing.pastLines
          : await routing.find(destination, this.resolver)
        // Those that were open when the ways changed may have been ended without this one.
        if (routing === this.#routing) return { destination, route }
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
    // What a rule rejects is as the person wants it.
    const level = error instanceof Refusal && !isLoop ? 'info' : 'warning'
    this.log(level, `${host}:${port} through ${chain.join(' ← ')}: ${reason}`)
  }

  log(level: Exclude<CoreLogLevel, 'silent'>, text: string): void {
    const { 'log-level': wanted } = this.#routing.settings
    if (logLevels.indexOf(level) >= logLevels.indexOf(wanted))
      this.#tell({ type: 'log', data: { LogLevel: level, Payload: text } })
  }

  /** How long a server takes to answer through a proxy or group. */
  async test(name: string, url: string, timeout: number): Promise<DelayState> {
    const { outbounds, settings } = this.#routing
    const signal = AbortSignal.timeout(timeout)
    const reach: Leaving['reach'] = (destination) => this.#dialer.dial(name, destination, signal)
    const value = await measureDelay(
      url,
      settings['unified-delay'],
      this.#leave(reach, signal),
    ).catch(() => (signal.aborted ? -1 : -2))
    outbounds.setDelay({ name: outbounds.find(name).proxy.name, url, value })
    return { name, url, value }
  }

  /** Does what has become due. Called every second while traffic may come. */
  passSecond(): void {
    this.connections.passSecond()
    const now = Date.now()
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
        // Fails when the line has gone meanwhile, with its configuration or from its provider.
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

  /** Fetches what a configuration is made of: past the proxies while nothing else goes through them either. */
  async download(url: string, connected: boolean): Promise<Buffer> {
    const signal = AbortSignal.timeout(downloadLimit)
    const reach: Leaving['reach'] = async (destination) => {
      const route = connected && (await this.#routing.find(destination, this.resolver))
      // The lines of a group can't be fetched through the group that waits for them.
      const outbound = route && route.proxy.type !== 'compatible' ? route.outbound : 'DIRECT'
      return await this.#dialer.dial(outbound, destination, signal)
    }
    return await download(url, this.#routing.settings['global-ua'], this.#leave(reach, signal))
  }

  #leave(reach: Leaving['reach'], signal: AbortSignal): Leaving {
    return { reach, signal, checkCertificate: !this.#options['skip-cert-verify'] }
  }
}

const logLevels: readonly CoreLogLevel[] = ['debug', 'info', 'warning', 'error', 'silent']

const testsAtOnce = 16
/** In milliseconds. */
const downloadLimit = 20_000

/** As rules, resolver and proxies read it alike: "A.com." is "a.com", and "127.1" is an address. */
function normalizeHost(host: string): string {
  const name = isIP(host) ? host : domainToASCII(host).replace(/\.$/, '')
  // No name is longer, and each would go through the log.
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
