import { once } from 'node:events'
import { createServer, type Socket } from 'node:net'
import { listenAt, localhost } from '../../loopback.ts'
import { isSameSecret } from '../../same-secret.ts'
import { CoreFailure } from '../core-failure.ts'
import type { Destination } from '../traffic/destination.ts'
import { ignoreError } from '../traffic/dial.ts'
import { isInOwnNetwork } from '../traffic/this-machine.ts'
import { acceptHttpClient } from './http-proxy.ts'
import { readStart } from './read-start.ts'
import { breakOff, halfOpenTimeoutMs } from './relay.ts'
import { acceptSocksClient, socksVersion } from './socks.ts'

export interface MixedPortOptions {
  port: number
  /** Listens on every address of the machine, not only on its loopback, for the devices in its networks. */
  allowLan: boolean
  /** Each "user:password"; everybody may connect when there is none. */
  authentication: () => readonly string[]
  /**
   * Opens a connection for the client and lets `use` carry its traffic. The connection ends with the client, or when
   * `use` has ended. Throws when the destination can't be reached.
   */
  carry: (
    destination: Destination,
    client: Socket,
    use: (remote: Socket) => Promise<void>,
  ) => Promise<void>
}

/** Opens one port for HTTP and SOCKS5 clients. Throws when the port can't be opened. */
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
    const request = await accept(client, authentication().length > 0 ? admits : undefined)
    clearTimeout(deadline)
    if (request) await carry(request.destination, client, request.grant).catch(request.refuse)
  }

  const server = createServer({ allowHalfOpen: true, noDelay: true }, (client) => {
    // Public addresses, common with IPv6, can be reached from the whole internet.
    if (allowLan && !isInOwnNetwork(client)) return client.destroy()
    const deadline = setTimeout(() => client.destroy(), handshakeTimeoutMs)
    clients.add(client)
    client.on('close', () => {
      clients.delete(client)
      clearTimeout(deadline)
    })
    client.on('error', ignoreError)
    // The client may keep its half of the connection open after our half has ended.
    client.on('finish', () => client.setTimeout(halfOpenTimeoutMs, () => client.destroy()))
    // A client that disconnects early, or speaks neither protocol, gets no answer.
    serve(client, deadline).catch(() => client.destroy())
  })

  const stopListening = await listenAt(server, port, allowLan ? [undefined] : localhost).catch(
    (error: unknown) => {
      throw toPortFailure(error, port)
    },
  )
  // An error means that a client could not be accepted, because there are too many.
  server.on('error', ignoreError)
  return {
    async [Symbol.asyncDispose]() {
      const closed = once(server, 'close')
      stopListening()
      for (const client of clients) breakOff(client)
      await closed
    },
  }
}

/** How long a client may take to send its request. */
const handshakeTimeoutMs = 10_000

function toPortFailure(error: unknown, port: number): CoreFailure {
  const { code, message } = error as NodeJS.ErrnoException
  const isUsed = code === 'EADDRINUSE'
  const why = isUsed ? 'another program uses it' : message
  const details = isUsed ? { usedPort: port } : undefined
  return new CoreFailure('port_unavailable', `Port ${port} can’t be opened: ${why}.`, details)
}
