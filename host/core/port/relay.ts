import { once } from 'node:events'
import type { Socket } from 'node:net'
import type { Destination } from '../traffic/destination.ts'
import { pipeZeroCopy } from './zero-copy.ts'

/** A client's request for a connection, and how to answer it in the client's protocol. */
export interface ProxyRequest {
  destination: Destination
  /** Accepts the request, and relays the traffic until the client's connection has closed. */
  grant: (remote: Socket) => Promise<void>
  refuse: (error: unknown) => void
}

/** Relays data both ways until both sides have ended, or one fails. */
export function relay(client: Socket, remote: Socket): Promise<void> {
  client.pipe(remote, { end: false })
  passEnd(client, remote)
  client.once('error', () => breakOff(remote))
  return relayAnswer(remote, client)
}

/** Half-closes the server's connection once the client has half-closed its own. The answer still gets through. */
export function passEnd(client: Socket, remote: Socket): void {
  const end = () => remote.end().setTimeout(halfOpenTimeoutMs, () => remote.destroy())
  if (client.readableEnded) end()
  else client.once('end', end)
}

/** Relays the server's answer, until the client's connection has closed. */
export async function relayAnswer(
  remote: Socket,
  client: Socket,
  hangUp = () => closeAfter(remote, client),
): Promise<void> {
  remote.once('close', hangUp)
  pipeZeroCopy(remote, client)
  if (!client.closed) await once(client, 'close')
}

/** Closes the client's connection: after the server's last data, or at once if the server has failed. */
export const closeAfter = (remote: Socket, client: Socket): unknown =>
  remote.readableEnded ? client.destroySoon() : breakOff(client)

/**
 * Closes a connection early, by a reset unless all has been sent: many protocols take an orderly end for the end of the
 * data, and would take a part for the whole. Node never closes a socket that is reset while its orderly end is on the
 * way.
 */
export function breakOff(socket: Socket): void {
  const hasSentAll = socket.writableEnded && socket.writableLength === 0
  // TLS marks the end of the data itself.
  if (hasSentAll || 'encrypted' in socket) socket.destroy()
  else socket.resetAndDestroy()
}

/** Sends a client its last answer. What the client still sends is read and dropped, or its end would go unnoticed. */
export function turnAway(client: Socket, answer: string | Buffer): void {
  client.end(answer)
  client.resume()
}

/** The idle timeout of a half-closed connection. */
export const halfOpenTimeoutMs = 60_000
