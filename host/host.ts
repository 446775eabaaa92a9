import { once } from 'node:events'
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { DeviceOptions } from './device.ts'
import type { LocalOrigin } from './http/connections.ts'
import { createServer } from './http/node-http.ts'
import { Guard } from './page/guard.ts'
import { StartError } from './start-error.ts'
import { addressFile, claimDataFolder, forgetAddress, redirectFile } from './storage/data-folder.ts'
import { leaveNote } from './storage/leave-note.ts'

export interface HostOptions
  extends Omit<DeviceOptions, 'cleanUp' | 'exit' | 'incomingLinks' | 'webViewSites'> {
  /** Leads into the app, which was started with it. */
  link?: string
  /** Picked by the system when missing. */
  port?: number
  /** Plays hosts on this machine, and keeps what it needs in the folder. Gives how they are found. */
  playHosts?: PlayHosts
  /** Starts at once what every page needs first and what takes its time, and not only when it is asked for. */
  warmsUp?: boolean
  /**
   * Answers requests for the page's files, after the guard has let them through: the built page in dist/ when
   * missing. A development server can share the HTTP server. Requests wait until the handler is there.
   */
  pages?: (server: Server, cleanUp: AsyncDisposableStack) => PageHandler | Promise<PageHandler>
}

/** The headers, the strict content policy among them, are already set and may be replaced. */
export type PageHandler = (request: IncomingMessage, response: ServerResponse) => void

/** The host goes on while they are still coming up: only who asks for one of them waits. */
export type PlayHosts = (
  folder: string,
  cleanUp: AsyncDisposableStack,
) => Promise<PlayedHosts | undefined>

export interface PlayedHosts {
  readonly localOrigins: ReadonlyMap<string, LocalOrigin>
  readonly pageAt: (address: string) => string | undefined
  /** Where a person plays everybody else. */
  readonly officeAddress: string
}

/** Has its folder and its port. A browser can be sent to it, and waits there until it serves. */
export interface ListeningHost {
  /** Opens the page, once: after that it is another address. */
  pageAddress(): string
  /** Loads all the rest. When that fails, the host is closed. */
  serve(): Promise<Host>
}

export interface Host extends Pick<ListeningHost, 'pageAddress'> {
  /** The back office of what is played, once that has started. Fails with a `StartError` when it can't. */
  officeAddress(): Promise<string | undefined>
  close(): Promise<void>
}

/** Serves the page and its device on the loopback address. Fails with a `StartError` that tells the person what to do. */
export async function startHost(options: HostOptions): Promise<Host> {
  return await (await openHost(options)).serve()
}

/** The first half of that. It imports little: a browser needs longer to open a page than the host for all the rest. */
export async function openHost({
  port = 0,
  pages,
  ...options
}: HostOptions): Promise<ListeningHost> {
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
    await listen(server, port)
    const stopListening = () => {
      forgetAddress(dataFolder)
      server.close()
      server.closeAllConnections()
    }
    cleanUp.defer(stopListening)

    const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    const pageAddress = () => `${origin}/#${guard.key}`
    const leaveRedirect = () => leaveNote(redirectFile(dataFolder), redirectTo(pageAddress()))
    const tellAddress = () => leaveNote(addressFile(dataFolder), pageAddress())
    const guard = new Guard(() => {
      leaveRedirect()
      tellAddress()
    })
    leaveRedirect()
    const serve = async (): Promise<Host> => {
      const { serveMachine } = await import('./serve-machine.ts')
      const handle = await pages?.(server, cleanUp)
      const { answer, playing } = serveMachine({ server, origin, guard, handle, cleanUp }, options)
      // Once more, as the first step of closing: no page may come in while the device goes.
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

/** The address has no character that HTML would read otherwise. */
const redirectTo = (address: string) => `<!doctype html>
<meta charset="utf-8">
<meta name="color-scheme" content="light dark">
<meta name="referrer" content="no-referrer">
<meta http-equiv="refresh" content="0; url=${address}">
<title>Torvane VPN</title>
`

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
