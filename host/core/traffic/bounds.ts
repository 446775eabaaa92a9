import { isIP, type Socket } from 'node:net'
import type { VpnOptionsState } from '../../../device/core-protocol.ts'
import { PrefixIndex, parseAddress } from '../rules/address.ts'
import { AppAccess } from './app-access.ts'
import { type Destination, Refusal } from './destination.ts'
import { isLocalhost, isLoopback, isOnThisMachine, isOwnAddress } from './this-machine.ts'

type Client = Pick<Socket, 'remoteAddress' | 'localAddress' | 'localPort'>

/** Checks a connection before the rules do: whether its destination is allowed, and whether it bypasses the lines. */
export class Bounds {
  readonly #ipv6: boolean
  /** The addresses that take a line; undefined when all do. */
  readonly #routed: PrefixIndex | undefined
  /** Undefined while app access control is off. */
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

  /** Returns the destination with a filter for its addresses. Throws when the client may not connect to it. */
  admit(destination: Destination, client: Client): Destination {
    const { host, port } = destination
    const isGuest = !isOnThisMachine(client)
    // A connection that leads back to the core's own port would count as one of this machine.
    const isInner = (address: string) =>
      isLoopback(address) || (port === client.localPort && isOwnAddress(address))
    if (isGuest && (isIP(host) ? isInner(host) : isLocalhost(host)))
      throw new Refusal('Other devices don’t reach what is only for this machine')
    const allows = (address: string) =>
      (this.#ipv6 || parseAddress(address)?.bits !== 128) && !(isGuest && isInner(address))
    if (isIP(host) && !allows(host)) throw new Refusal('IPv6 is switched off')
    return { ...destination, allows, isGuest }
  }

  /** Whether traffic bypasses the lines. Doesn't resolve names: DNS would reveal them to the local network. */
  async passesLines({ host }: Destination, client: Socket): Promise<boolean> {
    const address = this.#routed && parseAddress(host)
    if (address && !this.#routed?.has(address)) return true
    return !!this.#apps && isOnThisMachine(client) && (await this.#apps.keepsOut(client))
  }
}
