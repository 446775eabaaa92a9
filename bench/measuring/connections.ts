// Measures short connections through a proxy, and has a minimal proxy to compare with.
import { once } from 'node:events'
import { type AddressInfo, connect, createServer } from 'node:net'

/** Requests 1 KB 4,000 times, 16 at once and each on a connection of its own. Returns the requests per second. */
export async function connectionsPerSecond(proxy: number, page: number): Promise<number> {
  const count = 4000
  const request = `GET http://127.0.0.1:${page}/1024 HTTP/1.0\r\nHost: 127.0.0.1:${page}\r\n\r\n`
  let left = count
  const askOneByOne = async () => {
    while (left-- > 0) {
      const socket = connect(proxy, '127.0.0.1')
      socket.write(request)
      await once(socket.resume(), 'close')
      if (socket.bytesRead < 1024) throw new Error(`${socket.bytesRead} bytes arrived`)
    }
  }
  const start = performance.now()
  await Promise.all(Array.from({ length: 16 }, askOneByOne))
  return (count / (performance.now() - start)) * 1000
}

/** Starts a proxy that only reads the port of a request, and pipes both ways. Returns the proxy's own port. */
export async function startBareRelay(): Promise<number> {
  const server = createServer((client) => {
    client.on('error', () => client.destroy())
    client.once('data', (head: Buffer) => {
      const [, port, rest] = /^GET http:\/\/[^:]+:(\d+)(.*)/s.exec(head.toString()) ?? []
      const remote = connect(Number(port), '127.0.0.1')
      remote.on('error', () => client.destroy())
      remote.write(`GET ${rest}`)
      client.pipe(remote).pipe(client)
    })
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return (server.address() as AddressInfo).port
}
