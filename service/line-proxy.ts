import { once } from 'node:events'
import { type AddressInfo, connect } from 'node:net'
import { createServer } from '../host/http/node-http.ts'

/**
 * The far end of a line, played on this machine: a proxy from which the traffic goes on directly. Listens on the port,
 * or on any free one when that is taken, and gives it.
 */
export async function startLineProxy(
  preferredPort: number,
  cleanUp: AsyncDisposableStack,
): Promise<number> {
  const server = createServer((_, response) => response.writeHead(405).end())
  server.on('connect', ({ url = '' }, client, early) => {
    const address = URL.parse(`http://${url}`)
    if (!address) return client.end('HTTP/1.1 400 Bad Request\r\n\r\n')
    const { hostname, port } = address
    const target = connect(Number(port) || 80, hostname.replace(/^\[|\]$/g, ''), () => {
      client.write('HTTP/1.1 200 Connected\r\n\r\n')
      target.write(early)
      client.pipe(target).pipe(client)
    })
    // Each ends with the other; why it did is for the two who talk.
    client.on('error', () => {}).on('close', () => target.destroy())
    target.on('error', () => {}).on('close', () => client.destroy())
  })
  cleanUp.defer(() => void server.close())
  for (const port of [preferredPort, 0]) {
    server.listen(port, '127.0.0.1')
    try {
      await once(server, 'listening')
      break
    } catch (error) {
      if (port === 0 || (error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    }
  }
  return (server.address() as AddressInfo).port
}
