import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { startHost } from '../host/host.ts'
import { buildPage } from '../tools/build-page.ts'
import { requireChromium } from '../tools/chromium.ts'
import { playService } from '../tools/play-service.ts'
import { App } from '../tools/testing/app.ts'

export const phone = { width: 420, height: 860 }
export const wide = { width: 1280, height: 800 }

/** Opens the built app in Chromium as a guest, on a fresh host with the played service. The folder is for any use. */
export async function runApp(cleanUp: AsyncDisposableStack) {
  await buildPage()
  const folder = mkdtempSync(join(tmpdir(), 'torvane-bench-'))
  cleanUp.defer(() => rmSync(folder, { recursive: true, force: true }))
  const host = await startHost({ dataFolder: join(folder, 'data'), playHosts: playService })
  cleanUp.defer(() => host.close())
  const browser = await chromium.launch({ executablePath: await requireChromium() })
  cleanUp.defer(() => browser.close())
  const page = await browser.newPage({ viewport: phone, locale: 'en-US' })
  await page.goto(host.pageAddress())
  return { page, app: new App(page), folder }
}
