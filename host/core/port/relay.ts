import { once } from 'node:events'
import type { Socket } from 'node:net'
import type { Destination } from '../traffic/destination.ts'
import { pour } from './pour.ts'

/** What a client has asked for, and how it is answered in its protocol. */
export interface Wish {
  destination: Destination
  /** Carries the client's traffic until its connection has closed. */
  grant: (remote: Socket) => Promise<void>
  refuse: (error: unknown) => void
}

/** Carries bytes both ways until both have ended, or one side fails. */
export function relay(client: Socket, remote: Socket): Promise<void> {
  client.pipe(remote, { end: false })
  passEnd(client, remote)
  return giveBack(remote, client)
}

/** Tells the server when the client has said all, as it may have by now. The client still hears the answer. */
export function passEnd(client: Socket, remote: Socket): void {
  const end = () => remote.end().setTimeout(halfOpenLimit, () => remote.destroy())
  if (client.readableEnded) end()
  else client.once('end', end)
}

/** Carries what comes back, until the client's connection has closed. */
export async function giveBack(
  remote: Socket,
  client: Socket,
  hangUp = () => closeAfter(remote, client),
): Promise<void> {
  remote.once('close', hangUp)
  pour(remote, client)
  if (!client.closed) await once(client, 'close')
}

/** A client hears a server out, unless that has failed. */
export const closeAfter = (remote: Socket, client: Socket): unknown =>
  remote.readableEnded ? client.destroySoon() : client.destroy()

/** Gives a client its last answer. What it still sends is read for nothing, or its own end would not be noticed. */
export function turnAway(client: Socket, answer: string | Buffer): void {
  client.end(answer)
  client.resume()
}

/** For the second half of a connection whose first half has ended, in milliseconds without traffic. */
export const halfOpenLimit = 60_000
