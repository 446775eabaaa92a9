/*
 * Takes over the HTTP server's upgrade requests and turns those for the device into web sockets.
 * The guard decides first; `receive` then greets the page and serves it, unless another page is
 * being served. That one page is the state which all connections share.
 */
import type { Server } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { longestFrame } from '../device/codec.ts'
import type { Device } from '../device/device.ts'
import { devicePath, takeOverPath } from '../device/protocol.ts'
import type { Guard } from './guard.ts'
import { endForAnother, greet, serveDevice } from './page-connection.ts'

/** Lets our page call the device, and one page at a time. */
export function receivePages(
  server: Server,
  guard: Guard,
  device: Device,
  cleanUp: AsyncDisposableStack,
): void {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: longestFrame })
  cleanUp.defer(() => {
    for (const socket of sockets.clients) socket.terminate()
  })
  // Undefined while no page is served.
  let page: WebSocket | undefined

  const receive = async (socket: WebSocket, takesOver: boolean) => {
    socket.on('error', ignore)
    // A loop, since yet another page may have moved in during the wait.
    while (takesOver && page) await endForAnother(page)
    // A socket that closed during the wait would never emit "close" again, and `page` would stay
    // occupied for good.
    if (socket.readyState !== socket.OPEN) return
    greet(socket, { secret: guard.secret, anotherPage: page !== undefined })
    if (page) return socket.close()
    page = socket
    socket.on('close', () => {
      page = undefined
    })
    serveDevice(device, socket)
  }

  server.on('upgrade', (request, socket, head) => {
    // Without a listener, an error of the raw socket would end the process.
    socket.on('error', ignore)
    if (!guard.allowsSocket(request)) return refuse(socket)
    const isForDevice = request.url === devicePath || request.url === takeOverPath
    if (isForDevice && guard.admits(request)) {
      sockets.handleUpgrade(request, socket, head, (opened) => {
        void receive(opened, request.url === takeOverPath)
      })
    } else if (isForDevice || server.listenerCount('upgrade') === 1) {
      // With a second listener for upgrades, an unknown path is left untouched for it.
      refuse(socket)
    } // Else it belongs to the development server.
  })
}

/** A broken socket is closed, and that is what counts. */
function ignore(): void {}

function refuse(socket: Duplex): void {
  socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n')
}
