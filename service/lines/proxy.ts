import type { IncomingMessage, Server } from 'node:http'
import { connect, type Socket } from 'node:net'
import type { Duplex } from 'node:stream'
import { breakOff } from '../../host/core/port/relay.ts'
import { connectForClient } from '../../host/core/traffic/this-machine.ts'
import { lookUp } from '../../host/http/happy-eyeballs.ts'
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
    if (address.hostname !== testHost) return void tunnel(client as Socket, address)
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
async function tunnel(client: Socket, address: URL): Promise<void> {
  const [host, port] = [hostOf(address), portOf(address)]
  const open = (found: string) => connect({ host: found, port, allowHalfOpen: true, noDelay: true })
  const gone = new AbortController()
  client.once('close', () => gone.abort())
  const target = await connectForClient(host, lookUp(host), open, gone.signal).catch(
    () => undefined,
  )
  if (!target) return refuse(client, '502 Bad Gateway')
  client.write(connected)
  client.pipe(target).pipe(client)
  target.on('error', () => breakOff(client))
  // After an orderly end, the client's last bytes may still be on their way to the target.
  client.on('close', () => (client.readableEnded ? target.destroySoon() : breakOff(target)))
}
