import type { Socket } from 'node:net'

/** Gives a client its last answer. What it still sends is read for nothing, or its own end would not be noticed. */
export function turnAway(client: Socket, answer: string | Buffer): void {
  client.end(answer)
  client.resume()
}
