import type { RequestListener } from 'node:http'
import type { LocalOrigin } from '../host/http/connections.ts'
import { answerOperation, apiPrefix } from './http/api.ts'
import { listen } from './http/listen.ts'
import { type Mishap, Mishaps } from './http/mishaps.ts'
import { serveHosts } from './http/serve-hosts.ts'
import { linesProgramme } from './lines/programme.ts'
import { createLineProxy } from './lines/proxy.ts'
import { Offers } from './offers.ts'
import { type BrowserPages, serveBrowsers } from './pages/browsers.ts'
import { Office } from './pages/office.ts'
import { answerVisit, type Form } from './pages/visit.ts'
import type { Origins, Programme, World } from './programme.ts'
import { programmes } from './programmes.ts'
import { StateFile } from './state-file.ts'

/** What apps are told of the service; see the configuration that comes with the app. */
export interface ServiceDocument {
  readonly platform_id: string
  readonly api: { readonly origins: readonly string[] }
  readonly support_origin: string
  readonly console_origins: readonly string[]
  readonly website_origin?: string
}

/** The commercial service, played on this machine. */
export interface Service extends World, BrowserPages {
  /** Where the host's HTTP client finds the played hosts on the loopback address. */
  readonly localOrigins: ReadonlyMap<string, LocalOrigin>
  /** Runs an action of the back office, and returns its sentence. */
  readonly act: (action: string, form?: Form) => Promise<string>
  /** For tests: holds back, loses or fails the next answer to an operation, such as "POST user/order/save". */
  readonly next: (operation: string) => Mishap
}

interface ServiceOptions {
  /** Where the state is stored from one start to the next; without it, nothing is. */
  readonly file?: string
  readonly print?: World['print']
}

/** Fails with a `StartError` when its file can't be read or written. */
export async function startService(
  document: ServiceDocument,
  cleanUp: AsyncDisposableStack,
  { file, print = () => {} }: ServiceOptions = {},
): Promise<Service> {
  const origins = originsOf(document)
  const health: Programme = () => ({
    operations: {
      'GET client/health': () => ({ status: 'ok', platform_id: document.platform_id }),
    },
  })
  const state = await StateFile.open(file)
  const offers = new Offers([health, ...programmes], state, { origins, print })
  const { lines, proxy, testHost } = offers.world.use(linesProgramme)
  proxy.port = await listen(createLineProxy(lines, testHost), cleanUp, proxy.port)
  await state.save()
  cleanUp.defer(() => offers.run(() => {}))

  const mishaps = new Mishaps()
  const answer: RequestListener = (request, response) => {
    response.setHeader('date', new Date(offers.world.clock.now() * 1000).toUTCString())
    const address = URL.parse(`https://${request.headers.host}${request.url}`)
    if (!address) response.writeHead(400).end()
    else if (address.pathname.startsWith(apiPrefix)) {
      void answerOperation(offers, mishaps, address, request, response)
    } else void answerVisit(offers, { address, link: (to) => to.href }, request, response)
  }
  const served = [...document.api.origins, origins.website, origins.console, origins.support]
  const hosts = [...new Set(served.map((origin) => new URL(origin).hostname))]
  const office = new Office(offers.all)
  return {
    ...offers.world,
    ...(await serveBrowsers(offers, office, hosts.map(domainOf), cleanUp)),
    localOrigins: await serveHosts(hosts, answer, cleanUp),
    act: (action, form = {}) => offers.run(() => office.act(action, form)),
    next(operation) {
      if (!offers.operations.has(operation)) throw new Error(`There is no "${operation}".`)
      return mishaps.next(operation)
    },
  }
}

function originsOf(document: ServiceDocument): Origins {
  const [api = ''] = document.api.origins
  const { website_origin: website = api, support_origin: support } = document
  const [console = website] = document.console_origins
  return { api, website, console, support, domain: domainOf(new URL(api).hostname) }
}

const domainOf = (host: string) => host.split('.').slice(-2).join('.')
