import type { Socket } from 'node:net'
import { networkInterfaces } from 'node:os'
import { PrefixIndex, parseAddress } from '../rules/address.ts'

/** Whether the other end of a socket is on this machine. */
export function isOnThisMachine(socket: Pick<Socket, 'remoteAddress' | 'localAddress'>): boolean {
  const { remoteAddress = '' } = socket
  return isLoopback(remoteAddress) || remoteAddress === socket.localAddress
}

export const isLoopback = (address: string): boolean => holds(loopback, address)

/** Connections to the unspecified address lead to the loopback too. */
const loopback = PrefixIndex.of(['127.0.0.0/8', '0.0.0.0/8', '::1', '::'])

/** Whether the address belongs to a network interface of this machine now. */
export function isOwnAddress(address: string): boolean {
  const own = Object.values(networkInterfaces()).flatMap((network = []) => network)
  return holds(PrefixIndex.of(own.map((each) => each.address)), address)
}

function holds(ranges: PrefixIndex, text: string): boolean {
  const address = parseAddress(text)
  return !!address && ranges.has(address)
}
