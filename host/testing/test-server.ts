import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo, Server } from 'node:net'
import { onTestFinished } from 'vitest'
import type { Certificate } from '../../service/certificate.ts'

/** A web server on the loopback address until the running test has finished. Gives its port. */
export function testServer(answer: RequestListener, certificate?: Certificate): Promise<number> {
  const server = certificate ? createSecureServer(certificate, answer) : createServer(answer)
  onTestFinished(() => server.closeAllConnections())
  return listen(server)
}

/** Gives the port of a server on the loopback address, which closes when the running test has finished. */
export async function listen(server: Server): Promise<number> {
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close())
  return (server.address() as AddressInfo).port
}
