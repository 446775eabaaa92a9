/*
 * Starts one HTTPS server for all the given hosts and maps each host to the same port and
 * certificate root.
 */
import { once } from 'node:events'
import type { RequestListener } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import type { LocalOrigin } from '../host/http/connections.ts'
import { CertificateAuthority } from './certificate.ts'

/** Answers for hosts on the loopback address. Gives what the machine needs to find them there. */
export async function serveHosts(
  hosts: readonly string[],
  answer: RequestListener,
  cleanUp: AsyncDisposableStack,
): Promise<ReadonlyMap<string, LocalOrigin>> {
  const authority = new CertificateAuthority('Torvane stand-in')
  const server = createServer(authority.issue(hosts), answer)
  // `close` only stops new connections; those still open would keep the server alive, so they are
  // ended too.
  cleanUp.defer(() => {
    server.close()
    server.closeAllConnections()
  })
  // Port 0 lets the system choose a free one, which `address` can tell only after "listening".
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  return new Map(hosts.map((host) => [host, { port, root: authority.root }]))
}
