import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, onTestFinished } from 'vitest'
import { freePort } from '../../host/core/testing/test-core.ts'
import { startHost } from '../../host/host.ts'
import { asDataFolder, temporaryFolder, testCleanUp } from '../../host/testing/test-device.ts'
import { type Service, startService } from '../../service/service.ts'
import document from '../../service/testing/platform.json' with { type: 'json' }
import { App } from './app.ts'
import { type BrowserOptions, openBrowser } from './browser.ts'
import { type Hands, remoteControl } from './hands.ts'
import { storeSession } from './store-session.ts'

export interface WalkOptions extends BrowserOptions {
  /** The account that is signed in already, such as "demo"; a guest without it. */
  readonly as?: string
  /** Sets the service up before anybody is signed in and the app opens. */
  readonly prepare?: (service: Service) => unknown
  /** Stored before the app opens, by the names of the settings document. */
  readonly settings?: object
  /** The mouse, unless these are given. With a remote control, the machine is a television. */
  readonly hands?: Hands
}

/**
 * Opens the built app in Chromium, on a real host with its core and the played service, all fresh, until the running
 * test has finished. An error that escapes in a page fails the test. For files named "*.walk.test.ts".
 */
export async function walk({ as, prepare, settings, hands, ...browserOptions }: WalkOptions = {}) {
  const dataFolder = temporaryFolder()
  const cleanUp = testCleanUp()
  const service = await startService(document, cleanUp)
  await prepare?.(service)
  if (as) await storeSession(dataFolder, service, as)
  const port = await giveFreePort(dataFolder, settings)

  const links: string[] = []
  const start = async () => {
    const browser = async (address: string) => links.push(address) > 0
    const playHosts = async () => service
    const isTelevision = hands === remoteControl
    return await startHost({ dataFolder, playHosts, browser, isTelevision, warmsUp: true })
  }
  let host = await start()
  cleanUp.defer(() => host.close())
  const { context, errors } = await openBrowser({
    viewport: { width: 420, height: 860 },
    reducedMotion: 'reduce',
    ...browserOptions,
  })
  onTestFinished(() => expect(errors, 'errors in the pages').toEqual([]))
  // Like a browser that blocks new tabs, so that the app has the host open its links.
  await context.addInitScript(() => top === self && (window.open = () => null))
  const visit = async (address: string): Promise<Page> => {
    const tab = await context.newPage()
    await tab.goto(service.pageAt(address) ?? address)
    return tab
  }
  const page = await visit(host.pageAddress())
  const app = new App(page, hands)
  await app.started()
  /** Ends Torvane and starts it again. The service goes on meanwhile. */
  const reopen = async (meanwhile?: () => void): Promise<void> => {
    await page.goto('about:blank')
    await host.close()
    meanwhile?.()
    host = await start()
    await page.goto(host.pageAddress())
  }

  return {
    page,
    app,
    service,
    /** The core's port, for `fetchThrough`. */
    port,
    dataFolder,
    /** Uncaught errors in the pages. A test removes those that it expects. */
    errors,
    /** URLs that the app has opened in the person's browser, and that `followLink` hasn't taken yet. */
    links,
    /** Opens an address in another tab, also one of a played host. */
    visit,
    openOffice: () => visit(service.officeAddress),
    /** Waits for the app to open a link, and returns its tab. */
    followLink: async (): Promise<Page> => {
      await expect.poll(() => links, { message: 'The app opens a link' }).not.toEqual([])
      const address = links.shift() ?? ''
      expect(new URL(address).hostname, 'No test leaves this machine').toBe('127.0.0.1')
      return await visit(address)
    },
    reopen,
    /** As `reopen`, but waits until the app has started. */
    restart: (meanwhile?: () => void) => reopen(meanwhile).then(() => app.started()),
  }
}

/** Gives the core a free port, since the developer's own Torvane may be using the default one. */
export async function giveFreePort(dataFolder: string, settings = {}): Promise<number> {
  const port = await freePort()
  const config = JSON.stringify({ ...settings, patchClashConfig: { 'mixed-port': port } })
  const preferences = JSON.stringify({ version: 1, upgradeVersion: 6, config })
  writeFileSync(join(asDataFolder(dataFolder), 'preferences.json'), preferences)
  return port
}
