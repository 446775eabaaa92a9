import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { redirectPage } from './desktop/redirect-page.ts'
import type { DeviceOptions } from './device.ts'
import type { LocalOrigin } from './http/connections.ts'
import { createServer } from './http/node-http.ts'
import { listenOnLoopback } from './loopback.ts'
import { Guard } from './page/guard.ts'
import { addressFile, claimDataFolder, forgetAddress, redirectFile } from './storage/data-folder.ts'
import { leaveNote } from './storage/leave-note.ts'

export interface HostOptions
  extends Omit<DeviceOptions, 'cleanUp' | 'exit' | 'incomingLinks' | 'webViewSites'> {
  /** A link into the app, with which Torvane was started. */
  link?: string
  /** Plays hosts on this machine, and stores their data in the folder. Returns how to reach them. */
  playHosts?: PlayHosts
  /** Whether to start the core, the database and the like before a page asks for them. */
  warmsUp?: boolean
  /**
   * Answers requests for the page's files, after the guard has let them through: the built page in dist/ when
   * missing. A development server can share the HTTP server. Requests wait until the handler is there.
   */
  pages?: (server: Server, cleanUp: AsyncDisposableStack) => PageHandler | Promise<PageHandler>
}

/** The headers, the strict content policy among them, are already set and may be replaced. */
export type PageHandler = (request: IncomingMessage, response: ServerResponse) => void

/** The host doesn't wait until the played hosts have started: only requests to them do. */
export type PlayHosts = (
  folder: string,
  cleanUp: AsyncDisposableStack,
) => Promise<PlayedHosts | undefined>

export interface PlayedHosts {
  readonly localOrigins: ReadonlyMap<string, LocalOrigin>
  readonly pageAt: (address: string) => string | undefined
  /** The URL of the back office, where a person plays the staff and other customers. */
  readonly officeAddress: string
}

/** A host that has its folder and its port. A browser can already open the page, and waits until `serve` is done. */
export interface ListeningHost {
  /** The URL of the page. It works once, and is replaced by another then. */
  pageAddress(): string
  /** Loads all the rest. When that fails, the host is closed. */
  serve(): Promise<Host>
}

export interface Host extends Pick<ListeningHost, 'pageAddress'> {
  /** The URL of the back office, once the played service has started. Throws a `StartError` when it can't start. */
  officeAddress(): Promise<string | undefined>
  close(): Promise<void>
}

/** Serves the page and its device on the loopback address. Throws a `StartError` that tells the person what to do. */
export async function startHost(options: HostOptions): Promise<Host> {
  return await (await openHost(options)).serve()
}

/** The first half of `startHost`. It imports little, so that the browser opens the page while the rest is loading. */
export async function openHost({ pages, ...options }: HostOptions): Promise<ListeningHost> {
  const { dataFolder } = options
  const cleanUp = new AsyncDisposableStack()
  const close = () => cleanUp.disposeAsync()
  const closeAndFail = async (error: unknown) => {
    await close()
    throw error
  }
  try {
    cleanUp.defer(await claimDataFolder(dataFolder))
    const handler = Promise.withResolvers<PageHandler>()
    const server = createServer((request, response) => {
      void handler.promise.then((handle) => handle(request, response))
    })
    // Node would answer a malformed or too large request with a document of our origin that has no content policy.
    server.on('clientError', (_, socket) => socket.destroy())
    const closePorts = await listenOnLoopback(server)
    const stopListening = () => {
      forgetAddress(dataFolder)
      closePorts()
    }
    cleanUp.defer(stopListening)

    const { address, port } = server.address() as AddressInfo
    const origin = `http://${address}:${port}`
    const pageAddress = () => `${origin}/#${guard.key}`
    const leaveRedirect = () => leaveNote(redirectFile(dataFolder), redirectPage(pageAddress()))
    const tellAddress = () => leaveNote(addressFile(dataFolder), pageAddress())
    const guard = new Guard(origin, () => {
      leaveRedirect()
      tellAddress()
    })
    leaveRedirect()
    const serve = async (): Promise<Host> => {
      const { serveMachine } = await import('./serve-machine.ts')
      const handle = await pages?.(server, cleanUp)
      const { answer, playing } = serveMachine({ server, origin, guard, handle, cleanUp }, options)
      // Registered again to be the first step of closing: no page may connect while the device shuts down.
      cleanUp.defer(stopListening)
      tellAddress()
      handler.resolve(answer)
      return { pageAddress, officeAddress: async () => (await playing)?.officeAddress, close }
    }
    return { pageAddress, serve: () => serve().catch(closeAndFail) }
  } catch (error) {
    return await closeAndFail(error)
  }
}
