/*
 * Builds the page, starts a host on a throwaway folder and opens it in Chromium, signed in unless
 * the visitor is a guest. What has to be undone goes on the caller's stack, which works backwards:
 * the browser closes first, then the host, and the folder that the host writes to goes last.
 */
import { join } from 'node:path'
import type { BrowserContextOptions } from 'playwright-core'
import { startHost } from '../host/host.ts'
import { buildPage } from './build-page.ts'
import { launchChromium } from './chromium.ts'
import { playService } from './play-service.ts'
import { scratchFolder } from './scratch-folder.ts'
import { App } from './testing/app.ts'
import type { Visitor } from './testing/places.ts'

/** Opens the built app in Chromium, on a fresh host with the played service. The returned folder is for any use. */
export async function runApp(
  cleanUp: AsyncDisposableStack,
  visitor: Visitor,
  options: BrowserContextOptions = {},
) {
  await buildPage()
  const folder = scratchFolder(cleanUp)
  const host = await startHost({ dataFolder: join(folder, 'data'), playHosts: playService })
  cleanUp.defer(() => host.close())
  const browser = cleanUp.use(await launchChromium())
  const phone = { width: 420, height: 860 }
  // The options come last and replace these defaults whole.
  const page = await browser.newPage({ viewport: phone, locale: 'en-US', ...options })
  await page.goto(host.pageAddress())
  const app = new App(page)
  await app.started()
  if (visitor !== 'guest') await app.signIn(visitor)
  return { browser, page, app, folder }
}
