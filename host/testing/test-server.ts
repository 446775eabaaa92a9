import { once } from 'node:events'
import { createServer, type RequestListener, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo, Server } from 'node:net'
import { onTestFinished, vi } from 'vitest'
import type { Certificate } from '../../service/http/certificate.ts'
import { waitTimeoutMs } from '../../tools/testing/wait-timeout.ts'

/** A web server on the loopback address until the running test has finished. Returns its port. */
export function testServer(answer: RequestListener, certificate?: Certificate): Promise<number> {
  const server = certificate ? createSecureServer(certificate, answer) : createServer(answer)
  onTestFinished(() => server.closeAllConnections())
  return listen(server)
}

/** Opens a server on the loopback address until the running test has finished. Returns its port. */
export async function listen(server: Server): Promise<number> {
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close())
  return (server.address() as AddressInfo).port
}

/** A web server whose requests the test answers itself: `next` waits for one, and returns its response. */
export async function slowServer(): Promise<{ url: string; next: () => Promise<ServerResponse> }> {
  const asked: ServerResponse[] = []
  const port = await testServer((_, response) => asked.push(response))
  const next = () => vi.waitUntil(() => asked.shift(), { timeout: waitTimeoutMs })
  return { url: `http://127.0.0.1:${port}/`, next }
}
