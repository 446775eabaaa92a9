import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import { type AddressInfo, connect, createServer as createTcpServer, type Server } from 'node:net'
import { onTestFinished } from 'vitest'
import type { Certificate } from '../../service/certificate.ts'

/** A web server on the loopback address until the running test has finished. Gives its port. */
export function testServer(answer: RequestListener, certificate?: Certificate): Promise<number> {
  const server = certificate ? createSecureServer(certificate, answer) : createServer(answer)
  onTestFinished(() => server.closeAllConnections())
  return listen(server)
}

/** Carries connections for whoever signs in, and notes the hosts that they go to. Gives its port. */
export function testProxy(
  { user, password }: { user: string; password: string },
  carried: string[] = [],
): Promise<number> {
  const credentials = Buffer.from(`${user}:${password}`).toString('base64')
  return listen(
    createTcpServer((client) => {
      client.on('error', () => {})
      client.once('data', (asked) => {
        const [, host = '', port] = /^CONNECT (\S+):(\d+) /.exec(String(asked)) ?? []
        if (!String(asked).includes(`: Basic ${credentials}\r\n`)) {
          return client.end('HTTP/1.1 407 Sign in\r\n\r\n')
        }
        carried.push(host)
        const server = connect(Number(port), '127.0.0.1', () =>
          client.write('HTTP/1.1 200 OK\r\n\r\n'),
        )
        server.on('error', () => client.destroy()).on('close', () => client.destroy())
        client.on('close', () => server.destroy())
        client.pipe(server).pipe(client)
      })
    }),
  )
}

/** Gives the port of a server on the loopback address, which closes when the running test has finished. */
export async function listen(server: Server): Promise<number> {
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close())
  return (server.address() as AddressInfo).port
}
