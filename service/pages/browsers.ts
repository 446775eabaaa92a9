import { createServer } from '../../host/http/node-http.ts'
import { secret } from '../accounts.ts'
import { listen } from '../http/listen.ts'
import type { Offers } from '../offers.ts'
import type { Office } from './office.ts'
import { type PlayedPages, pageAt } from './page-at.ts'
import { answerVisit, type Page, type Site } from './visit.ts'

export interface BrowserPages {
  readonly pages: PlayedPages
  readonly officeAddress: string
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
  const otherHosts = offers.all.flatMap(({ hosts = [] }) => hosts)
  const pages = { officeAddress, domains, otherHosts }
  const link = (to: URL) =>
    to.origin === officeOrigin ? officeAddress + to.hash : (pageAt(pages, to.href) ?? to.href)
  const backOffice: Site = {
    pages: new Map<string, Page>([
      ['GET /', () => office.show()],
      ['POST /', ({ form }) => office.post(form)],
    ]),
    run: (change) => offers.run(change),
  }

  server.on('request', (request, response) => {
    const { url = '', headers } = request
    if (headers.host !== host || !url.startsWith(root)) return response.writeHead(403).end()
    const rest = url.slice(root.length)
    const address = URL.parse(rest === '' ? officeOrigin : `https://${rest}`)
    if (!address || (rest !== '' && !pageAt(pages, address.href)))
      return response.writeHead(404).end()
    void answerVisit(rest === '' ? backOffice : offers, { address, link }, request, response)
  })
  return { pages, officeAddress, pageAt: (address) => pageAt(pages, address) }
}

/** The back office is on no played host: this stands for it in its own addresses. */
const officeOrigin = 'https://office.invalid'
