import { randomUUID } from 'node:crypto'
import type { Socket } from 'node:net'
import type { ConnectionState, TrafficCount } from '../../../device/core-protocol.ts'
import { breakOff } from '../port/relay.ts'

type About = Pick<ConnectionState, 'metadata' | 'chains' | 'rule' | 'rulePayload'>

/** A connection through the core, from the moment its route is known. */
export class Connection {
  readonly id = randomUUID()
  readonly about: About
  /** Whether its traffic leaves through a proxy. */
  readonly proxied: boolean
  readonly #start = new Date().toISOString()
  readonly #ending = new AbortController()
  #client: Socket | undefined
  #remote: Socket | undefined
  /** Bytes of the handshakes with proxies, which don't count as traffic. */
  #greeting = nothing
  #before = nothing
  #speed = nothing

  constructor(about: About, proxied: boolean) {
    this.about = about
    this.proxied = proxied
  }

  /** Aborted when the connection has to end, for whatever reason. */
  get signal(): AbortSignal {
    return this.#ending.signal
  }

  end(): void {
    this.#ending.abort(ended)
  }

  /** Resets the connection, so that the server doesn't take half an upload for the whole. */
  cutOff(): void {
    if (this.#remote?.readableEnded === false) breakOff(this.#remote)
    this.end()
  }

  /** Counts the traffic of the remote socket from now on. */
  follow(client: Socket, remote: Socket): void {
    this.#client = client
    this.#remote = remote
    const { up, down } = countOf(remote)
    this.#greeting = { up, down: down - remote.readableLength }
  }

  get carried(): TrafficCount {
    return this.#remote ? minus(countOf(this.#remote), this.#greeting) : nothing
  }

  passSecond(): void {
    // Keep-alive begins only now, since most connections end sooner. Setting it again costs nothing.
    for (const socket of [this.#client, this.#remote]) socket?.setKeepAlive(true, 60_000)
    const { carried } = this
    this.#speed = minus(carried, this.#before)
    this.#before = carried
  }

  get state(): ConnectionState {
    const { up: upload, down: download } = this.carried
    const { up: uploadSpeed, down: downloadSpeed } = this.#speed
    const { id, about } = this
    return { id, upload, download, uploadSpeed, downloadSpeed, start: this.#start, ...about }
  }
}

/** All open connections, and the traffic totals. */
export class Connections {
  readonly #open = new Set<Connection>()
  readonly #all = new Meter()
  readonly #proxied = new Meter()

  add(connection: Connection): void {
    this.#open.add(connection)
  }

  remove(connection: Connection): void {
    if (!this.#open.delete(connection)) return
    for (const meter of this.#metersOf(connection))
      meter.ended = plus(meter.ended, connection.carried)
  }

  endAll(): void {
    for (const connection of this.#open) connection.cutOff()
  }

  /** Ends those that a rule or the mode has sent past the lines. What always bypasses these goes on. */
  endDirect(): void {
    for (const connection of this.#open)
      if (!connection.proxied && connection.about.rule !== 'bypass') connection.cutOff()
  }

  list(): ConnectionState[] {
    return [...this.#open].map(({ state }) => state)
  }

  passSecond(): void {
    for (const connection of this.#open) connection.passSecond()
    for (const meter of [this.#all, this.#proxied]) meter.passSecond(this.#sum(meter))
  }

  lastSecond(onlyProxied: boolean): TrafficCount {
    return (onlyProxied ? this.#proxied : this.#all).lastSecond
  }

  total(onlyProxied: boolean): TrafficCount {
    const meter = onlyProxied ? this.#proxied : this.#all
    return minus(this.#sum(meter), meter.zero)
  }

  resetTotal(): void {
    for (const meter of [this.#all, this.#proxied]) meter.zero = this.#sum(meter)
  }

  #sum(meter: Meter): TrafficCount {
    let sum = meter.ended
    for (const connection of this.#open)
      if (this.#metersOf(connection).includes(meter)) sum = plus(sum, connection.carried)
    return sum
  }

  #metersOf({ proxied }: Connection): Meter[] {
    return proxied ? [this.#all, this.#proxied] : [this.#all]
  }
}

class Meter {
  /** The traffic of connections that have ended. */
  ended = nothing
  /** The sum at the last reset. */
  zero = nothing
  lastSecond = nothing
  #before = nothing

  passSecond(sum: TrafficCount): void {
    this.lastSecond = minus(sum, this.#before)
    this.#before = sum
  }
}

/** The shared reason of all aborts: without one, each would create an error of its own. */
const ended = new Error('The connection has ended')

const nothing: TrafficCount = { up: 0, down: 0 }

const countOf = ({ bytesWritten: up, bytesRead: down }: Socket): TrafficCount => ({ up, down })
const plus = (one: TrafficCount, other: TrafficCount): TrafficCount => ({
  up: one.up + other.up,
  down: one.down + other.down,
})
const minus = (one: TrafficCount, other: TrafficCount): TrafficCount => ({
  up: one.up - other.up,
  down: one.down - other.down,
})
