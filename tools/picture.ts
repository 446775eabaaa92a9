// Takes the picture of the README: a few real screens of the demo account, side by side.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { startHost } from '../host/host.ts'
import { buildPage } from './build-page.ts'
import { requireChromium } from './chromium.ts'
import { playService } from './play-service.ts'
import { App } from './testing/app.ts'

await buildPage()
await using cleanUp = new AsyncDisposableStack()
const dataFolder = mkdtempSync(join(tmpdir(), 'torvane-picture-'))
cleanUp.defer(() => rmSync(dataFolder, { recursive: true, force: true }))
const host = await startHost({ dataFolder, playHosts: playService })
cleanUp.defer(() => host.close())
const browser = await chromium.launch({ executablePath: await requireChromium() })
cleanUp.defer(() => browser.close())

const viewport = { width: 390, height: 780 }
const page = await browser.newPage({
  viewport,
  deviceScaleFactor: 2,
  locale: 'en-US',
  reducedMotion: 'reduce',
})
const app = new App(page)
const screens: string[] = []
const take = async (colorScheme: 'light' | 'dark') => {
  await page.emulateMedia({ colorScheme })
  await page.mouse.move(0, 0)
  await page.waitForTimeout(1500)
  screens.push((await page.screenshot()).toString('base64'))
}

await page.goto(host.pageAddress())
await app.signIn('demo')
await app.connect()
await take('light')
await app.openLines()
await app.sees('Timeout')
await take('dark')
await app.back()
await app.goTo('Me')
await take('light')
await app.press('Store')
await take('dark')

const sheet = await browser.newPage()
await sheet.setContent(`
  <!doctype html>
  <style>
    body { display: flex; align-items: start; gap: 16px; width: max-content; margin: 0; padding: 1px }
    img { width: 273px; border-radius: 22px; outline: 1px solid #8886 }
  </style>
  ${screens.map((screen) => `<img src="data:image/png;base64,${screen}">`).join('')}`)
await sheet.locator('body').screenshot({ path: 'docs/screens.png', omitBackground: true })
console.log('docs/screens.png')
