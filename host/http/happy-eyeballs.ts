import dns from 'node:dns/promises'
import { isIP, type Socket } from 'node:net'

/** The addresses of a host, the preferred one first. */
export type Addresses = readonly [string, ...string[]]

export async function lookUp(host: string): Promise<Addresses> {
  const [first, ...others] = await dns.lookup(host, { all: true })
  if (!first) throw new Error(`${host} has no address`)
  return [first.address, ...others.map(({ address }) => address)]
}

/**
 * Connects to the first address of a host that answers ("happy eyeballs", RFC 8305). The next one is tried after a
 * moment, or when an attempt fails, and the former attempts go on: a host far away needs more time than a dead address
 * may cost. Throws the last failure when no address answers.
 */
export async function connectToFirst<Connection extends Socket>(
  addresses: Addresses | Promise<Addresses>,
  /** Begins a connection to one address. */
  open: (address: string) => Connection,
  signal: AbortSignal,
): Promise<Connection> {
  const { promise, resolve, reject } = Promise.withResolvers<Connection>()
  const attempts = new Set<Connection>()
  let untried: string[] = []
  let timer: NodeJS.Timeout | undefined

  const tryNext = () => {
    clearTimeout(timer)
    const address = untried.shift()
    if (!address) return
    if (untried.length > 0) timer = setTimeout(tryNext, attemptDelayMs)
    const socket = open(address)
    attempts.add(socket)
    socket.once('connect', () => {
      attempts.delete(socket)
      resolve(socket)
    })
    socket.on('error', (error) => {
      attempts.delete(socket)
      if (untried.length > 0) tryNext()
      else if (attempts.size === 0) reject(error)
    })
  }
  const abort = () => reject(signal.reason)
  signal.addEventListener('abort', abort)
  if (signal.aborted) abort()
  try {
    const begin = async () => {
      untried = alternateFamilies(await addresses)
      if (!signal.aborted) tryNext()
    }
    begin().catch(reject)
    return await promise
  } finally {
    signal.removeEventListener('abort', abort)
    clearTimeout(timer)
    untried = []
    for (const socket of attempts) socket.destroy()
  }
}

const attemptDelayMs = 250

/** Else all addresses of a family that the network doesn't carry would come first. */
function alternateFamilies(addresses: Addresses): string[] {
  if (addresses.length === 1) return [...addresses]
  const isPreferred = (address: string) => isIP(address) === isIP(addresses[0])
  const preferred = addresses.filter(isPreferred)
  const others = addresses.filter((address) => !isPreferred(address))
  return preferred
    .flatMap((address, at) => [address, ...others.slice(at, at + 1)])
    .concat(others.slice(preferred.length))
}
