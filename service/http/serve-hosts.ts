import type { RequestListener } from 'node:http'
import { createServer } from 'node:https'
import type { LocalOrigin } from '../../host/http/connections.ts'
import { CertificateAuthority } from './certificate.ts'
import { listen } from './listen.ts'

/** Serves these hosts on the loopback address. Returns the port and the root certificate for each. */
export async function serveHosts(
  hosts: readonly string[],
  answer: RequestListener,
  cleanUp: AsyncDisposableStack,
): Promise<ReadonlyMap<string, LocalOrigin>> {
  const authority = new CertificateAuthority('Torvane stand-in')
  const port = await listen(createServer(authority.issue(hosts), answer), cleanUp)
  return new Map(hosts.map((host) => [host, { port, root: authority.root }]))
}
