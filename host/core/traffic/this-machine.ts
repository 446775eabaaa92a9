import { readFile, stat } from 'node:fs/promises'
import { isIP, type Socket } from 'node:net'
import { hostname, networkInterfaces } from 'node:os'
import { type Addresses, connectToFirst } from '../../http/happy-eyeballs.ts'
import { PrefixIndex, parseAddress } from '../rules/address.ts'
import { Refusal } from './destination.ts'

/**
 * Connects to a host for a client. Only an address and the machine's own names may lead to this machine: any site could
 * give its name such an address, and reach the services here from within the browser (DNS rebinding).
 */
export async function connectForClient<Connection extends Socket>(
  host: string,
  addresses: Promise<Addresses>,
  open: (address: string) => Connection,
  signal: AbortSignal,
): Promise<Connection> {
  if (isIP(host) || isLocalhost(host)) return await connectToFirst(addresses, open, signal)
  const check = async () => {
    const found = await addresses
    if (found.some(isLoopback)) await requireOwnName(host)
    return found
  }
  const socket = await connectToFirst(check(), open, signal)
  try {
    // The machine's addresses in its networks are recognised only now: the system doesn't list all of them.
    if (isOnThisMachine(socket)) await requireOwnName(host)
    signal.throwIfAborted()
    return socket
  } catch (error) {
    socket.destroy()
    throw error
  }
}

/** Throws unless the name is the machine's own or one from its hosts file. */
async function requireOwnName(host: string): Promise<void> {
  // The machine's name without a domain, which the network may have given it.
  const [ownName = ''] = hostname().toLowerCase().split('.')
  if ([ownName, `${ownName}.local`].includes(host) || (await namesInHostsFile()).has(host)) return
  throw new Refusal(`${host} leads to this machine, and is no name of it`)
}

export const isLocalhost = (name: string): boolean => /(^|\.)localhost\.?$/.test(name)

/** Some people block thousands of sites by this file, so it is read only when it has changed. */
async function namesInHostsFile(): Promise<ReadonlySet<string>> {
  const { mtimeMs } = await stat(hostsFile)
  if (hosts.mtimeMs !== mtimeMs) {
    const lines = (await readFile(hostsFile, 'utf8')).toLowerCase().replace(/#.*/g, '').split('\n')
    hosts = { mtimeMs, names: new Set(lines.flatMap((line) => line.trim().split(/\s+/).slice(1))) }
  }
  return hosts.names
}

const hostsFile =
  process.platform === 'win32'
    ? `${process.env.SystemRoot}\\System32\\drivers\\etc\\hosts`
    : '/etc/hosts'
let hosts: { mtimeMs: number; names: ReadonlySet<string> } = { mtimeMs: 0, names: new Set() }

/** Whether the other end of a socket is on this machine. */
export function isOnThisMachine(socket: Pick<Socket, 'remoteAddress' | 'localAddress'>): boolean {
  const { remoteAddress = '' } = socket
  return (
    isLoopback(remoteAddress) ||
    remoteAddress === socket.localAddress ||
    // Connections to a further address of a network interface come from its first one.
    isOwnAddress(remoteAddress)
  )
}

export const isLoopback = (address: string): boolean => holds(loopback, address)

/** Connections to the unspecified address lead to the loopback too. */
const loopback = PrefixIndex.of(['127.0.0.0/8', '0.0.0.0/8', '::1', '::'])

/** Whether the address belongs to a network interface of this machine now. */
export const isOwnAddress = (address: string): boolean => holds(ownNetworks().addresses, address)

/** Whether the other end of a socket is on this machine, or in a network that it is directly connected to. */
export const isInOwnNetwork = (socket: Pick<Socket, 'remoteAddress' | 'localAddress'>): boolean =>
  isOnThisMachine(socket) || holds(ownNetworks().ranges, socket.remoteAddress ?? '')

/** Kept for a moment: each connection asks for them, and the system takes long to list them. */
function ownNetworks(): typeof networks {
  if (performance.now() - networks.listedAt > 1000) {
    const all = Object.values(networkInterfaces()).flatMap((network = []) => network)
    networks = {
      listedAt: performance.now(),
      addresses: PrefixIndex.of(all.map(({ address }) => address)),
      ranges: PrefixIndex.of(all.flatMap(({ cidr }) => cidr ?? [])),
    }
  }
  return networks
}

let networks = { listedAt: -Infinity, addresses: PrefixIndex.of([]), ranges: PrefixIndex.of([]) }

function holds(ranges: PrefixIndex, text: string): boolean {
  const address = parseAddress(text)
  return !!address && ranges.has(address)
}
