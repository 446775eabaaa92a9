import { isIP, type Socket } from 'node:net'
import type { VpnOptionsState } from '../../../device/core-protocol.ts'
import { PrefixIndex, parseAddress } from '../rules/address.ts'
import { AppAccess } from './app-access.ts'
import { type Destination, Refusal } from './destination.ts'
import { isLoopback, isOnThisMachine, isOwnAddress } from './this-machine.ts'

type Client = Pick<Socket, 'remoteAddress' | 'localAddress' | 'localPort'>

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
  admit(destination: Destination, client: Client): Destination {
    const { host, port } = destination
    const isGuest = !isOnThisMachine(client)
    // Whoever comes back to the core's own port would pass for one of this machine.
    const isInner = (address: string) =>
      isLoopback(address) || (port === client.localPort && isOwnAddress(address))
    if (isGuest && (isIP(host) ? isInner(host) : /(^|\.)localhost$/.test(host)))
      throw new Refusal('Other devices don’t reach what is only for this machine')
    const allows = (address: string) =>
      (this.#ipv6 || parseAddress(address)?.bits !== 128) && !(isGuest && isInner(address))
    if (isIP(host) && !allows(host)) throw new Refusal('IPv6 is switched off')
    return { ...destination, allows, isGuest }
  }

  /** Names are not looked up for this: that would tell the local network where the person goes. */
  async passesLines({ host }: Destination, client: Socket): Promise<boolean> {
    const address = this.#routed && parseAddress(host)
    if (address && !this.#routed?.has(address)) return true
    return !!this.#apps && isOnThisMachine(client) && (await this.#apps.keepsOut(client))
  }
}
