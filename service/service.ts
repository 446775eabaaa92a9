import type { IncomingMessage, ServerResponse } from 'node:http'
import { json } from 'node:stream/consumers'
import type { LocalOrigin } from '../host/http/connections.ts'
import { Accounts } from './accounts.ts'
import { devicesProgramme } from './devices.ts'
import { helpProgramme } from './help.ts'
import { startLineProxy } from './line-proxy.ts'
import { type Line, linesThrough, membershipProgramme, subscriptionOf } from './membership.ts'
import { type Asked, type Programme, Refusal } from './programme.ts'
import { publicProgramme } from './public.ts'
import { qrSignInProgramme } from './qr-sign-in.ts'
import { serveHosts } from './serve-hosts.ts'
import { signInProgramme } from './sign-in.ts'
import { openStore } from './store.ts'

/** What apps are told of the service; see the configuration that comes with the app. */
export interface ServiceDocument {
  readonly platform_id: string
  readonly api: { readonly origins: readonly string[] }
  readonly support_origin: string
  readonly console_origins: readonly string[]
}

/** The commercial service, played on this machine. */
export interface Service {
  readonly accounts: Accounts
  /** The codes that were sent and not used yet, by the e-mail address. */
  readonly emailCodes: ReadonlyMap<string, string>
  /** Those that people with a plan may use. */
  readonly lines: Line[]
  /** By them this machine finds the service. */
  readonly localOrigins: ReadonlyMap<string, LocalOrigin>
}

/** What is kept in the file, it finds there the next time; without a file, it begins anew. */
export async function startService(
  document: ServiceDocument,
  cleanUp: AsyncDisposableStack,
  file?: string,
): Promise<Service> {
  const { platform_id, api, support_origin, console_origins } = document
  const store = await openStore(file)
  const accounts = new Accounts(store.state.accounts)
  store.state.linePort = await startLineProxy(store.state.linePort, cleanUp)
  const lines = linesThrough(store.state.linePort)
  const emailCodes = new Map<string, string>()
  const [origin = ''] = api.origins
  const [consoleOrigin = ''] = console_origins
  const programme: Programme = {
    'GET client/health': () => ({ status: 'ok', platform_id }),
    ...signInProgramme(accounts, emailCodes),
    ...devicesProgramme,
    ...qrSignInProgramme(accounts),
    ...membershipProgramme(lines, origin),
    ...helpProgramme(consoleOrigin),
    ...publicProgramme,
  }

  const operate = async (request: IncomingMessage): Promise<unknown> => {
    const { pathname, searchParams } = new URL(request.url ?? '', origin)
    const token = /^\/s\/([^/]+)$/.exec(pathname)?.[1]
    if (token !== undefined) return subscriptionOf(accounts.withSubscription(token), lines)

    const path = pathname.replace('/api/v1/', '')
    const operation = programme[`${request.method} ${path}`]
    if (!operation) throw new Refusal(404, 'NOT_FOUND', 'There is no such operation.')
    const findSession = () => accounts.sessionOf(request.headers.authorization)
    if (path.startsWith('user/')) findSession() // Also where the operation doesn't look at it.
    const data = operation({
      data: request.method === 'POST' ? ((await json(request)) as Asked['data']) : {},
      query: searchParams,
      get session() {
        return findSession()
      },
    })
    await store.save()
    return data
  }
  const hosts = [...api.origins, support_origin].map((origin) => new URL(origin).hostname)
  const localOrigins = await serveHosts(
    hosts,
    (...exchange) => void answer(operate, ...exchange),
    cleanUp,
  )
  return { accounts, emailCodes, lines, localOrigins }
}

async function answer(
  operate: (request: IncomingMessage) => Promise<unknown>,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const send = (status: number, envelope: object) => {
    response.writeHead(status, { 'content-type': 'application/json' })
    response.end(JSON.stringify(envelope))
  }
  try {
    const data = await operate(request)
    if (data instanceof Uint8Array) response.end(data)
    else send(200, { data })
  } catch (error) {
    if (error instanceof Refusal) {
      const { status, code, message, data } = error
      send(status, { code, message, data })
    } else {
      console.error(error)
      send(500, { message: 'The service has failed.' })
    }
  }
}
