import type { Server } from 'node:http'
import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'
import { maxValueBytes } from '../../device/codec.ts'
import type { Device } from '../../device/device.ts'
import { devicePath, linkPath, pageLeft, takenOver, takeOverPath } from '../../device/protocol.ts'
import { WebSocketServer } from '../http/web-sockets.ts'
import { endForAnother, greet, serveDevice } from './connection.ts'
import type { Guard } from './guard.ts'

interface PageEvents {
  /** Called when the person leaves the page or ends the host, but not when the page crashes. */
  onLeft: () => void
  onLink: (link: string) => void
}

/** Accepts web sockets: of our page, one at a time, for calls to the device, and of second starts that pass a link. */
export function receivePages(
  server: Server,
  guard: Guard,
  device: Device,
  cleanUp: AsyncDisposableStack,
  { onLeft, onLink }: PageEvents,
): void {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: maxValueBytes })
  let page: WebSocket | undefined
  cleanUp.defer(() => {
    if (page) onLeft()
    for (const socket of sockets.clients) socket.terminate()
  })

  const receive = async (socket: WebSocket, takesOver: boolean) => {
    socket.on('error', ignore)
    while (takesOver && page) await endForAnother(page)
    if (socket.readyState !== socket.OPEN) return
    greet(socket, { secret: guard.secret, anotherPage: page !== undefined })
    if (page) return socket.close()
    page = socket
    socket.on('close', (code) => {
      page = undefined
      if (code === pageLeft || code === takenOver) onLeft()
    })
    serveDevice(device, socket)
  }
  const receiveLink = (socket: WebSocket) => {
    socket.on('error', ignore)
    socket.once('message', (link: Buffer) => {
      onLink(link.toString())
      socket.close()
    })
  }
  const receivers = new Map([
    [devicePath, (socket: WebSocket) => void receive(socket, false)],
    [takeOverPath, (socket: WebSocket) => void receive(socket, true)],
    [linkPath, receiveLink],
  ])

  server.on('upgrade', (request, socket, head) => {
    socket.on('error', ignore)
    if (!guard.allowsSocket(request)) return refuse(socket)
    const receiver = receivers.get(request.url ?? '')
    if (receiver && guard.admits(request)) {
      sockets.handleUpgrade(request, socket, head, receiver)
    } else if (receiver || server.listenerCount('upgrade') === 1) {
      refuse(socket)
    } // Any other socket is for the development server.
  })
}

/** A listener for errors: a broken socket closes anyway. */
function ignore(): void {}

/** Refuses a socket and destroys it: one that the other side keeps half-open would keep the host from ending. */
function refuse(socket: Duplex): void {
  socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n', () => socket.destroy())
}
