import { once } from 'node:events'
import { rmSync } from 'node:fs'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { serviceChannel } from '../device/channels.ts'
import { packRows } from '../device/database.ts'
import { IncomingLinks } from './desktop/links.ts'
import { createDevice, type DeviceOptions } from './device.ts'
import type { LocalOrigin } from './http/connections.ts'
import { createServer } from './http/node-http.ts'
import { serveBuiltPage } from './page/built-page.ts'
import { Guard } from './page/guard.ts'
import { noteExit } from './page/last-exit.ts'
import { receivePages } from './page/sockets.ts'
import { addressFile, claimDataFolder, StartError } from './storage/data-folder.ts'
import { leaveNote } from './storage/leave-note.ts'
import { WebViewSites } from './web-view/sites.ts'

export interface HostOptions
  extends Omit<DeviceOptions, 'cleanUp' | 'exit' | 'incomingLinks' | 'webViewSites'> {
  /** Leads into the app, which was started with it. */
  link?: string
  /** Picked by the system when missing. */
  port?: number
  /** Plays hosts on this machine, and keeps what it needs in the folder. Gives how they are found. */
  playHosts?: PlayHosts
  /**
   * Answers requests for the page's files, after the guard has let them through: the built page in dist/ when
   * missing. It is given the server before it listens, so that a development server can share it.
   */
  pages?: (server: Server) => PageHandler | Promise<PageHandler>
}

/** The headers, the strict content policy among them, are already set and may be replaced. */
export type PageHandler = (request: IncomingMessage, response: ServerResponse) => void

/** The host goes on while they are still coming up: only who asks for one of them waits. */
export type PlayHosts = (
  folder: string,
  cleanUp: AsyncDisposableStack,
) => Promise<{ playing: Promise<PlayedHosts> } | undefined>

export interface PlayedHosts {
  readonly localOrigins: ReadonlyMap<string, LocalOrigin>
  readonly pageAt: (address: string) => string | undefined
  /** Where a person plays everybody else. */
  readonly officeAddress: string
}

export interface Host {
  /** Opens the page, once: after that it is another address. */
  pageAddress(): string
  /** The back office of what is played, once that has started. Fails with a `StartError` when it can't. */
  officeAddress(): Promise<string | undefined>
  /** Starts what every page needs first and what takes its time: the core, and the thread of the database. */
  warmUp(): void
  close(): Promise<void>
}

/** Serves the page and its device on the loopback address. Fails with a `StartError` that tells the person what to do. */
export async function startHost({
  port = 0,
  link,
  pages,
  playHosts,
  dataFolder,
  ...options
}: HostOptions): Promise<Host> {
  const cleanUp = new AsyncDisposableStack()
  const close = () => cleanUp.disposeAsync()
  const exit = () => void close()
  try {
    cleanUp.defer(await claimDataFolder(dataFolder))
    const incomingLinks = new IncomingLinks()
    if (link) incomingLinks.add(link)
    const { playing } = (await playHosts?.(dataFolder, cleanUp)) ?? {}
    const played = playing?.catch(() => undefined)
    const server = createServer()
    const origin = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    const webViewSites = new WebViewSites(origin)
    const device = createDevice({
      localOrigins: played?.then((hosts) => hosts?.localOrigins ?? new Map()),
      pageAt: async (address) => (await played)?.pageAt(address),
      ...options,
      dataFolder,
      cleanUp,
      exit,
      incomingLinks,
      webViewSites,
    })

    const pageAddress = () => `${origin()}/#${guard.key}`
    const tellAddress = () => leaveNote(addressFile(dataFolder), pageAddress())
    const guard = new Guard(tellAddress)
    receivePages(server, guard, device, cleanUp, {
      onLeft: () => noteExit(dataFolder),
      onLink: (link) => incomingLinks.add(link),
    })
    const handle = (await pages?.(server)) ?? serveBuiltPage
    server.on('request', (request, response) => {
      const relay = webViewSites.find(request.headers.host)
      if (relay) return void relay.answer(request, response)
      if (!guard.allowsRequest(request)) return response.writeHead(403).end()
      if (request.method !== 'GET' && request.method !== 'HEAD')
        return response.writeHead(405).end()
      response.setHeaders(pageHeaders(webViewSites.frameSource))
      handle(request, response)
    })
    await listen(server, port)
    cleanUp.defer(() => {
      rmSync(addressFile(dataFolder), { force: true })
      server.close()
      server.closeAllConnections()
    })
    tellAddress()
    const warmUp = () => {
      // A failure is for the page that asks for it.
      device.channels.call(serviceChannel, 'init').catch(() => {})
      device.database.run('SELECT 1', packRows([[]])).catch(() => {})
    }
    const officeAddress = async () => (await playing)?.officeAddress
    return { pageAddress, officeAddress, warmUp, close }
  } catch (error) {
    await close()
    throw error
  }
}

async function listen(server: Server, port: number): Promise<void> {
  server.listen(port, '127.0.0.1')
  try {
    await once(server, 'listening')
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException
    const reason = code === 'EADDRINUSE' ? 'another program has it' : message
    throw new StartError(
      `Port ${port} can’t be used: ${reason}.\nChoose another with --port, or leave the choice to Torvane.`,
    )
  }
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
    // The next start has another port, and so nothing to find in the browser's cache.
    ['cache-control', 'no-store'],
  ])
