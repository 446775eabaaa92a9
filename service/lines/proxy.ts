import type { IncomingMessage, Server } from 'node:http'
import { connect } from 'node:net'
import type { Duplex } from 'node:stream'
import { createServer } from '../../host/http/node-http.ts'
import { hostOf, portOf } from '../../host/http/web-address.ts'
import type { Line } from './lines.ts'

/**
 * Plays the servers of all lines: one proxy on this machine, from which traffic goes on directly. Requests to the delay
 * test's host it answers itself, after the delay of the line whose key is the user name.
 */
export function createLineProxy(lines: readonly Line[], testHost: string): Server {
  const waits = new WeakMap<Duplex, number>()
  const tests = createServer(({ socket }, response) => {
    const timer = setTimeout(() => response.writeHead(204).end(), waits.get(socket))
    response.on('close', () => clearTimeout(timer))
  })
  const proxy = createServer((_, response) => response.writeHead(405).end())
  return proxy.on('connect', (request, client, early) => {
    const address = URL.parse(`http://${request.url}`)
    // Subscriptions of older versions have no user name.
    const delay = lines.find(({ key }) => key === userOf(request))?.delay ?? 0
    if (!address) return refuse(client, '400 Bad Request')
    if (delay === 'refusing') return refuse(client, '503 Service Unavailable')
    if (delay === 'silent') return client.resume().on('end', () => client.destroy())
    client.unshift(early)
    if (address.hostname !== testHost) return tunnel(client, address)
    waits.set(client, delay)
    client.write(connected)
    tests.emit('connection', client)
  })
}

function userOf({ headers }: IncomingMessage): string | undefined {
  const credentials = headers['proxy-authorization']?.replace(/^Basic /, '') ?? ''
  return Buffer.from(credentials, 'base64').toString().split(':')[0]
}

function refuse(client: Duplex, status: string): void {
  client.resume().end(`HTTP/1.1 ${status}\r\n\r\n`, () => client.destroy())
}

const connected = 'HTTP/1.1 200 Connected\r\n\r\n'

/** Each direction ends on its own (half-open connections). */
function tunnel(client: Duplex, address: URL): void {
  const [host, port] = [hostOf(address), portOf(address)]
  const target = connect({ host, port, allowHalfOpen: true, noDelay: true })
  target.on('connect', () => {
    client.write(connected)
    client.pipe(target).pipe(client)
  })
  target.on('error', () => client.destroy())
  // After an orderly end, the client's last bytes may still be on their way to the target.
  client.on('close', () => (client.readableEnded ? target.destroySoon() : target.destroy()))
}
