import type { Server } from 'node:http'
import { serviceChannel } from '../device/channels.ts'
import { packRows } from '../device/database.ts'
import type { Device } from '../device/device.ts'
import { IncomingLinks } from './desktop/links.ts'
import { createDevice } from './device.ts'
import type { HostOptions, PageHandler, PlayedHosts } from './host.ts'
import { type LocalOrigins, prepareRoots } from './http/connections.ts'
import { serveBuiltPage } from './page/built-page.ts'
import type { Guard } from './page/guard.ts'
import { noteExit } from './page/last-exit.ts'
import { receivePages } from './page/sockets.ts'
import { WebViewSites } from './web-view/sites.ts'

/** What a host has once it listens. */
interface Opened {
  readonly server: Server
  readonly origin: string
  readonly guard: Guard
  readonly handle: PageHandler | undefined
  readonly cleanUp: AsyncDisposableStack
}

/** Creates the device and lets pages connect to it. Returns the handler for the server's requests. */
export function serveMachine(
  { server, origin, guard, handle = serveBuiltPage, cleanUp }: Opened,
  { link, playHosts, warmsUp, ...options }: HostOptions,
): { answer: PageHandler; playing: Promise<PlayedHosts | undefined> } {
  const players = cleanUp.use(new AsyncDisposableStack())
  // Deferred until after `warmUp`: the more threads a process runs, the longer it takes to start another one.
  const playing = Promise.resolve().then(() => playHosts?.(options.dataFolder, players))
  // A failure is reported to whoever awaits `playing`.
  const played = playing.catch(() => undefined)
  // Played hosts can't be stopped while they are still starting.
  cleanUp.defer(async () => {
    await played
  })

  const incomingLinks = new IncomingLinks()
  if (link) incomingLinks.add(link)
  const webViewSites = new WebViewSites(origin)
  const localOrigins = played.then((hosts) => hosts?.localOrigins ?? new Map())
  const device = createDevice({
    localOrigins,
    pageAt: async (address) => (await played)?.pageAt(address),
    ...options,
    cleanUp,
    exit: () => void cleanUp.disposeAsync(),
    incomingLinks,
    webViewSites,
  })
  receivePages(server, guard, device, cleanUp, {
    onLeft: () => noteExit(options.dataFolder),
    onLink: (link) => incomingLinks.add(link),
  })
  if (warmsUp) warmUp(device, localOrigins)

  const answer: PageHandler = (request, response) => {
    const relay = webViewSites.find(request.headers.host)
    if (relay) return void relay.answer(request, response)
    response.setHeaders(pageHeaders(webViewSites.frameSource))
    if (!guard.allowsRequest(request)) return response.writeHead(403).end()
    if (request.method !== 'GET' && request.method !== 'HEAD') return response.writeHead(405).end()
    handle(request, response)
  }
  return { answer, playing }
}

function warmUp({ channels, system, database }: Device, localOrigins: LocalOrigins): void {
  // A failure is reported when a page makes the same call.
  void Promise.allSettled([
    channels.call(serviceChannel, 'init'),
    system.colors(),
    database.run('SELECT 1', packRows([[]])),
    prepareRoots(localOrigins),
  ])
}

const pageHeaders = (frameSource: string) =>
  new Map([
    [
      'content-security-policy',
      [
        "default-src 'none'",
        // WebAssembly is for the interpreter of the person's scripts.
        "script-src 'self' 'wasm-unsafe-eval'",
        "style-src 'self'",
        "font-src 'self'",
        "img-src 'self' data: blob:",
        "connect-src 'self'",
        "worker-src 'self'",
        `frame-src ${frameSource}`,
        "base-uri 'none'",
        "form-action 'none'",
        "frame-ancestors 'none'",
      ].join('; '),
    ],
    ['cross-origin-opener-policy', 'same-origin'],
    ['cross-origin-resource-policy', 'same-origin'],
    ['referrer-policy', 'no-referrer'],
    ['x-content-type-options', 'nosniff'],
    // The next start has another address, and so couldn't use the browser's cache.
    ['cache-control', 'no-store'],
  ])
