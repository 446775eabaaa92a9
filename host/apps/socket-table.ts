import { closeSync, openSync, readSync } from 'node:fs'
import type { Socket } from 'node:net'
import { endianness } from 'node:os'
import { parseAddress } from '../core/rules/address.ts'
import { pauses } from './pauses.ts'

export type Ends = Pick<Socket, 'remoteAddress' | 'remotePort' | 'localAddress' | 'localPort'>

/**
 * Finds the other ends of accepted connections in the kernel's tables, and gives each by the name that it has among
 * the open files of a process. Those that are not on this machine are missing.
 */
export async function findPeers(clients: readonly Ends[]): Promise<Map<string, Ends>> {
  const peers = new Map<string, Ends>()
  for (const { file, bytes } of tables) {
    const found = new Set(peers.values())
    const left = clients.filter((client) => !found.has(client))
    const wanted = new Map(left.map((client) => [rowOf(client, bytes), client]))
    if (wanted.size === 0) break
    for await (const page of pagesOf(file)) {
      for (const [, ends = '', inode] of page.matchAll(openRow)) {
        const client = wanted.get(ends)
        if (client) peers.set(`socket:[${inode}]`, client)
        wanted.delete(ends)
      }
      if (wanted.size === 0) break
    }
  }
  return peers
}

/** A client may reach an IPv4 address with a socket of the second. */
const tables = [
  { file: '/proc/net/tcp', bytes: 4 },
  { file: '/proc/net/tcp6', bytes: 16 },
]

/** What nobody holds any more has the inode 0. */
const openRow = /: (\w+:\w+ \w+:\w+) \w\w \S+ \S+ \S+ +\d+ +\d+ ([1-9]\d*)/g

/** As the client's socket has it: its own end first. */
function rowOf({ remoteAddress, remotePort, localAddress, localPort }: Ends, bytes: number) {
  return `${endOf(remoteAddress, remotePort, bytes)} ${endOf(localAddress, localPort, bytes)}`
}

function endOf(text = '', port = 0, bytes: number): string {
  const { bits = 32, value = 0n } = parseAddress(text) ?? {}
  const whole = bits < bytes * 8 ? value | (0xffffn << 32n) : value
  const words = Buffer.from(whole.toString(16).padStart(Math.max(bytes * 2, bits / 4), '0'), 'hex')
  if (endianness() === 'LE') words.swap32()
  return `${words.toString('hex')}:${port.toString(16).padStart(4, '0')}`.toUpperCase()
}

/** The kernel writes whole rows as they are asked for, so whoever stops early spares it the rest. */
async function* pagesOf(file: string): AsyncGenerator<string> {
  const table = openSync(file, 'r')
  try {
    const pause = pauses()
    const page = Buffer.allocUnsafe(64 * 1024)
    for (let length = readSync(table, page); length > 0; length = readSync(table, page)) {
      yield page.toString('latin1', 0, length)
      await pause()
    }
  } finally {
    closeSync(table)
  }
}
