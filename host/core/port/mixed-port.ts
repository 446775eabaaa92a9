import { once } from 'node:events'
import { createServer, type Socket } from 'node:net'
import { isSameSecret } from '../../same-secret.ts'
import { CoreFailure } from '../core-failure.ts'
import type { Destination } from '../traffic/destination.ts'
import { leaveToReader } from '../traffic/dial.ts'
import { acceptHttpClient } from './http-proxy.ts'
import { readStart } from './read-start.ts'
import { halfOpenLimit } from './relay.ts'
import { acceptSocksClient, socksVersion } from './socks.ts'

export interface MixedPortOptions {
  port: number
  /** Listens on every address of the machine, not only on 127.0.0.1. */
  allowLan: boolean
  /** Each "user:password"; everybody may connect when there is none. */
  authentication: () => readonly string[]
  /**
   * Opens a connection for the client and lets `use` carry its traffic. The connection ends with the client, or when
   * `use` has ended. Fails when there is no way to the destination.
   */
  carry: (
    destination: Destination,
    client: Socket,
    use: (remote: Socket) => Promise<void>,
  ) => Promise<void>
}

/** Speaks HTTP and SOCKS5 on one port. Fails at once when it can't have the port. */
export async function openMixedPort({
  port,
  allowLan,
  authentication,
  carry,
}: MixedPortOptions): Promise<AsyncDisposable> {
  const clients = new Set<Socket>()
  const admits = (credentials: string) =>
    authentication().some((known) => isSameSecret(known, credentials))

  const serve = async (client: Socket, deadline: NodeJS.Timeout) => {
    // The first byte tells the protocols apart.
    const start = await readStart(client, (bytes) => bytes.length)
    const isSocks = start[0] === socksVersion
    if (!isSocks && !/^[A-Z]/.test(start.toString('latin1', 0, 1))) throw new Error('No protocol')
    client.unshift(start)
    const accept = isSocks ? acceptSocksClient : acceptHttpClient
    const wish = await accept(client, authentication().length > 0 ? admits : undefined)
    clearTimeout(deadline)
    if (wish) await carry(wish.destination, client, wish.grant).catch(wish.refuse)
  }

  const server = createServer({ allowHalfOpen: true, noDelay: true }, (client) => {
    const deadline = setTimeout(() => client.destroy(), handshakeLimit)
    clients.add(client)
    client.on('close', () => {
      clients.delete(client)
      clearTimeout(deadline)
    })
    client.on('error', leaveToReader)
    // Its half of the connection may stay open after everything was said.
    client.on('finish', () => client.setTimeout(halfOpenLimit, () => client.destroy()))
    // Who breaks off, or speaks neither protocol, can't be answered.
    serve(client, deadline).catch(() => client.destroy())
  })

  server.listen(allowLan ? { port } : { port, host: '127.0.0.1' })
  try {
    await once(server, 'listening')
  } catch (error) {
    throw toPortFailure(error, port)
  }
  // A client that could not be accepted, because there are too many.
  server.on('error', leaveToReader)
  return {
    async [Symbol.asyncDispose]() {
      const closed = once(server, 'close')
      server.close()
      for (const client of clients) client.destroy()
      await closed
    },
  }
}

/** For a client to say what it wants, in milliseconds. */
const handshakeLimit = 10_000

function toPortFailure(error: unknown, port: number): CoreFailure {
  const { code, message } = error as NodeJS.ErrnoException
  const why = code === 'EADDRINUSE' ? 'another program uses it' : message
  return new CoreFailure('port_unavailable', `Port ${port} can’t be opened: ${why}.`)
}
