import { existsSync, readdirSync, readFileSync, readlinkSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { pauses } from './pauses.ts'
import { isShared, programOf } from './programs.ts'
import { findPeers, type SocketAddresses } from './socket-table.ts'

/** Finds the local program behind a connection. Requests that come during a search share the next one. */
export class Owners {
  #next:
    | { clients: SocketAddresses[]; processes: Promise<Map<SocketAddresses, string>> }
    | undefined
  #last: Promise<unknown> = Promise.resolve()
  /** The ids of processes that connected last, and are likely to connect again. */
  #recent: string[] = []

  /** Returns undefined for a client that has gone or is another user's, and for an interpreter without a script. */
  async programOf(client: SocketAddresses): Promise<string | undefined> {
    this.#next ??= this.#planSearch()
    this.#next.clients.push(client)
    const id = (await this.#next.processes).get(client)
    if (!id) return undefined
    // A program goes on running after an update has replaced its file.
    const file = linkAt(`/proc/${id}/exe`).replace(/ \(deleted\)$/, '')
    if (!file) return undefined
    return isShared(file) ? await programOf([file, ...(await argumentsOf(id))]) : file
  }

  #planSearch() {
    const clients: SocketAddresses[] = []
    const processes = this.#last.then(() => {
      this.#next = undefined
      return this.#search(clients)
    })
    // A failure is reported to those who wait for `processes`.
    this.#last = Promise.allSettled([processes])
    return { clients, processes }
  }

  async #search(clients: SocketAddresses[]): Promise<Map<SocketAddresses, string>> {
    const peers = await findPeers(clients)
    const processes = new Map<SocketAddresses, string>()
    if (peers.size === 0) return processes
    const pause = pauses()
    for (const id of this.#candidates()) {
      for (const file of openFilesOf(id)) {
        const client = peers.get(file)
        if (!client) continue
        processes.set(client, id)
        this.#recent = [...new Set([id, ...this.#recent])].slice(0, 8)
        if (processes.size === peers.size) return processes
      }
      await pause()
    }
    return processes
  }

  /** Process ids in the order of the search: the recent clients, then all others, youngest first. */
  *#candidates(): Generator<string> {
    const recent = this.#recent.filter((id) => existsSync(`/proc/${id}`))
    yield* recent
    const others = readdirSync('/proc').filter((id) => /^\d+$/.test(id) && !recent.includes(id))
    // Process ids wrap around.
    const youngest = Number(readFileSync('/proc/loadavg', 'latin1').split(' ').at(-1))
    const ageOf = (id: string) => (youngest - Number(id)) >>> 0
    yield* others.sort((one, other) => ageOf(one) - ageOf(other))
  }
}

// A process may end at any moment, and those of other users can't be read.

function* openFilesOf(id: string): Generator<string> {
  let numbers: number[]
  try {
    numbers = readdirSync(`/proc/${id}/fd`).map(Number)
  } catch {
    return
  }
  for (const number of numbers.sort((one, other) => other - one))
    yield linkAt(`/proc/${id}/fd/${number}`)
}

function linkAt(path: string): string {
  try {
    return readlinkSync(path)
  } catch {
    return ''
  }
}

async function argumentsOf(id: string): Promise<string[]> {
  const line = await readFile(`/proc/${id}/cmdline`, 'utf8').catch(() => '')
  return line.split('\0').slice(1)
}
