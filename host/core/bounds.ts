import { isIP, type Socket } from 'node:net'
import type { VpnOptionsState } from '../../device/core-protocol.ts'
import { PrefixIndex, parseAddress } from './address.ts'
import { AppAccess } from './app-access.ts'
import { type Destination, Refusal } from './dial.ts'
import type { Resolver } from './resolver.ts'

type Client = Pick<Socket, 'remoteAddress' | 'localAddress'>

/** What holds for a connection before any rule is asked: where it may not go, and what goes past the lines. */
export class Bounds {
  readonly #ipv6: boolean
  /** Missing where all addresses take a line. */
  readonly #routed: PrefixIndex | undefined
  /** Missing where all apps take a line. */
  readonly #apps: AppAccess | undefined

  constructor(
    options: VpnOptionsState = { ipv6: true, routeAddress: [] },
    warn = (_text: string) => {},
  ) {
    const { ipv6, routeAddress, accessControlProps } = options
    this.#apps = accessControlProps?.enable ? new AppAccess(accessControlProps, warn) : undefined
    this.#ipv6 = ipv6
    this.#routed = routeAddress.length > 0 ? PrefixIndex.of(routeAddress) : undefined
  }

  /** Gives the destination with the addresses that its name may lead to. Fails when the client may not go there. */
  async admit(destination: Destination, client: Client, resolver: Resolver): Promise<Destination> {
    const { host } = destination
    const isGuest = !isOnThisMachine(client)
    // A line may run on this machine too, and would look the name up by itself.
    if (isGuest && (await leadsToLoopback(host, resolver)))
      throw new Refusal('Other devices don’t reach what is only for this machine')
    const allows = (address: string) =>
      (this.#ipv6 || parseAddress(address)?.bits !== 128) && !(isGuest && isLoopback(address))
    if (isIP(host) && !allows(host)) throw new Refusal('IPv6 is switched off')
    return { ...destination, allows }
  }

  /** Names are not looked up for this: that would tell the local network where the person goes. */
  async passesLines({ host }: Destination, client: Socket): Promise<boolean> {
    const address = this.#routed && parseAddress(host)
    if (address && !this.#routed?.has(address)) return true
    return !!this.#apps && isOnThisMachine(client) && (await this.#apps.keepsOut(client))
  }
}

const isOnThisMachine = ({ remoteAddress = '', localAddress }: Client) =>
  remoteAddress === localAddress || isLoopback(remoteAddress)

async function leadsToLoopback(host: string, resolver: Resolver): Promise<boolean> {
  if (isIP(host)) return isLoopback(host)
  if (/(^|\.)localhost$/.test(host)) return true
  return (await resolver.lookUp(host, 'rule').catch(() => [])).some(isLoopback)
}

function isLoopback(text: string): boolean {
  const address = parseAddress(text)
  return !!address && loopback.has(address)
}

/** Whoever dials the unspecified address arrives there too. */
const loopback = PrefixIndex.of(['127.0.0.0/8', '0.0.0.0/8', '::1', '::'])
