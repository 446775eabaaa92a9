import { once } from 'node:events'
import type { Server } from 'node:http'
import { type AddressInfo, createServer } from 'node:net'
import { StartError } from './start-error.ts'

/**
 * Listens on both loopback addresses, at the same free port. A browser looks for a name such as "view.localhost" at
 * [::1] first, and another user of this machine could answer there. Returns the function that stops listening.
 */
export async function listenOnLoopback(server: Server): Promise<() => void> {
  // A server has one address: the connections to the other are handed over. An HTTP server needs them half-open.
  const other = createServer({ allowHalfOpen: true, noDelay: true }, (socket) =>
    server.emit('connection', socket),
  )
  const stop = () => {
    other.close()
    server.close()
    server.closeAllConnections()
  }
  for (let attempt = 1; ; attempt++) {
    try {
      await once(server.listen(0, '127.0.0.1'), 'listening')
      await once(other.listen((server.address() as AddressInfo).port, '::1'), 'listening')
      return stop
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException
      if (server.listening && withoutIpv6.has(code)) return stop
      // Another program may have the port at the other address.
      if (server.listening) await once(server.close(), 'close')
      if (attempt === maxAttempts) throw new StartError(`Torvane can’t open a port: ${message}`)
    }
  }
}

const maxAttempts = 20

const withoutIpv6 = new Set<string | undefined>(['EADDRNOTAVAIL', 'EAFNOSUPPORT'])
