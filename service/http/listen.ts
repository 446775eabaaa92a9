import { once } from 'node:events'
import type { AddressInfo, Server, Socket } from 'node:net'

/** Listens on the loopback address, on any free port when the preferred one is taken, and returns the port. */
export async function listen(
  server: Server,
  cleanUp: AsyncDisposableStack,
  preferredPort = 0,
): Promise<number> {
  const sockets = new Set<Socket>()
  server.on('connection', (socket) => {
    sockets.add(socket)
    // However a client leaves, that ends its own connection and nothing else.
    socket.on('error', () => {}).on('close', () => sockets.delete(socket))
  })
  cleanUp.defer(() => {
    server.close()
    for (const socket of sockets) socket.destroy()
  })
  try {
    await once(server.listen(preferredPort, '127.0.0.1'), 'listening')
  } catch (error) {
    if (preferredPort === 0) throw error
    await once(server.listen(0, '127.0.0.1'), 'listening')
  }
  return (server.address() as AddressInfo).port
}
