import { createServer } from '../../host/http/node-http.ts'
import { secret } from '../accounts.ts'
import { listen } from '../listen.ts'
import type { Offers } from '../offers.ts'
import type { Office } from './office.ts'
import { answerVisit, type Page, type Site } from './visit.ts'

export interface BrowserPages {
  readonly officeAddress: string
  /** Gives where a browser finds an address of a played host, and nothing for any other. */
  readonly pageAt: (address: string) => string | undefined
}

/**
 * No browser finds the played hosts, so their pages are served at "/<secret>/<host>/…" on the loopback address, and the
 * back office at "/<secret>/". The secret keeps out other sites and other people on this machine.
 */
export async function serveBrowsers(
  offers: Offers,
  office: Office,
  domains: readonly string[],
  cleanUp: AsyncDisposableStack,
): Promise<BrowserPages> {
  const server = createServer()
  const host = `127.0.0.1:${await listen(server, cleanUp)}`
  const root = `/${secret()}/`
  const officeAddress = `http://${host}${root}`
  const others = offers.all.flatMap(({ hosts = [] }) => hosts)
  const isPlayed = ({ protocol, host }: URL) =>
    protocol === 'https:' &&
    (others.includes(host) || domains.some((domain) => `.${host}`.endsWith(`.${domain}`)))
  const pageAt = (address: string) => {
    const to = new URL(address)
    if (isPlayed(to)) return `${officeAddress}${to.host}${to.pathname}${to.search}${to.hash}`
  }
  const link = (to: URL) =>
    to.origin === officeOrigin ? officeAddress + to.hash : (pageAt(to.href) ?? to.href)
  const backOffice: Site = {
    pages: new Map<string, Page>([
      ['GET /', () => office.show()],
      ['POST /', ({ form }) => office.post(form)],
    ]),
    run: (deed) => offers.run(deed),
  }

  server.on('request', (request, response) => {
    const { url = '', headers } = request
    if (headers.host !== host || !url.startsWith(root)) return response.writeHead(403).end()
    const rest = url.slice(root.length)
    const address = URL.parse(rest === '' ? officeOrigin : `https://${rest}`)
    if (!address || (rest !== '' && !isPlayed(address))) return response.writeHead(404).end()
    void answerVisit(rest === '' ? backOffice : offers, { address, link }, request, response)
  })
  return { officeAddress, pageAt }
}

/** The back office is on no played host: this stands for it in its own addresses. */
const officeOrigin = 'https://office.invalid'
