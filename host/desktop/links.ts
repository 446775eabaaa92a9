import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { DeviceError } from '../../device/device-error.ts'
import type { Links } from '../../device/links.ts'
import { linkPath, protocolName } from '../../device/protocol.ts'
import { WebSocket } from '../http/web-sockets.ts'
import { StartError } from '../start-error.ts'
import { untilAborted } from '../until-aborted.ts'
import { openInBrowser } from './open-in-browser.ts'
import { redirectPage } from './redirect-page.ts'

export interface LinkOptions {
  /** Returns the local URL that stands for a URL of a played host. */
  pageAt?: (address: string) => string | undefined | Promise<string | undefined>
  /** Replaces the person's browser. Returns whether it has opened the URL. */
  browser?: (address: string) => Promise<boolean>
}

/** `folder` is for files that are needed for a moment. */
export function createLinks(
  incoming: IncomingLinks,
  folder: string,
  { pageAt, browser = (address) => openByFile(address, folder) }: LinkOptions,
): Links {
  return {
    async open(address) {
      const { protocol, href } = new URL(address)
      if (!openedProtocols.has(protocol)) {
        throw new DeviceError('platform', `Only web and mail addresses are opened, not ${protocol}`)
      }
      const played = await pageAt?.(href)
      if (await browser(played ?? href)) return
      // The app could offer only the original URL, which no browser can resolve.
      if (played) return console.log(`Open in a browser: ${played}`)
      throw new DeviceError('platform', 'This machine has no program that opens links.')
    },
    async locate(address) {
      const { href } = new URL(address)
      return (await pageAt?.(href)) ?? href
    },
    follow: (onLink, signal) => incoming.follow(onLink, signal),
  }
}

/** The URL comes from outside, and with any other protocol it may start a program. */
const openedProtocols = new Set(['http:', 'https:', 'mailto:'])

/** Opens a web address by a file that leads there, since some addresses sign the person in. */
async function openByFile(address: string, folder: string): Promise<boolean> {
  if (address.startsWith('mailto:')) return await openInBrowser(address)
  const file = join(folder, `link-${randomUUID()}.html`)
  await writeFile(file, redirectPage(address), { mode: 0o600 })
  setTimeout(() => void rm(file, { force: true }), browserStartMs).unref()
  return await openInBrowser(pathToFileURL(file).href)
}

/** Longer than any browser takes to start and read the file. */
const browserStartMs = 60_000

/** The links that somebody opened with Torvane. They wait until a page listens. */
export class IncomingLinks {
  readonly #waiting: string[] = []
  #tell: ((link: string) => void) | undefined

  add(link: string): void {
    if (this.#tell) this.#tell(link)
    else this.#waiting.push(link)
  }

  async follow(tell: (link: string) => void, signal: AbortSignal): Promise<void> {
    signal.throwIfAborted()
    this.#tell = tell
    for (const link of this.#waiting.splice(0)) tell(link)
    await untilAborted(signal).finally(() => {
      if (this.#tell === tell) this.#tell = undefined
    })
  }
}

/** Passes a link to the host that is running already, and that serves the page at the address. */
export async function passOn(link: string, pageAddress: string): Promise<void> {
  const { host, origin, hash } = new URL(pageAddress)
  const socket = new WebSocket(`ws://${host}${linkPath}`, [protocolName, hash.slice(1)], { origin })
  socket.on('open', () => socket.send(link))
  await once(socket, 'close').catch((cause) => {
    throw new StartError('Torvane is already running, but did not take the link. Try again.', {
      cause,
    })
  })
}
