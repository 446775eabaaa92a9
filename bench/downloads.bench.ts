// A subscription of 20 MB, downloaded, opened, looked at and stored by the app, beside a plain download in Node.

import { once } from 'node:events'
import { createServer, get } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { promisify } from 'node:util'
import { gunzip, gzipSync } from 'node:zlib'
import { startHost } from '../host/host.ts'
import { openEnvelope } from '../host/http/subscription-envelope.ts'
import { listen } from '../service/http/listen.ts'
import { encryptSubscription } from '../service/lines/subscription-envelope.ts'
import { launchChromium } from '../tools/chromium.ts'
import { scratchFolder } from '../tools/scratch-folder.ts'
import type { DownloadsPage } from './downloads.page.ts'
import { busyTime } from './measuring/busy-time.ts'
import { median } from './measuring/figures.ts'
import { buildModule } from './measuring/load-page.ts'

const rounds = 15
const lines = Array.from({ length: 250_000 }, (_, line) => {
  const host = `host-${(line * 7919) % 100_003}.example.com`
  return `  - {name: "Line ${line}", type: ss, server: ${host}, port: ${line % 60_000}}\n`
})
const subscription = `proxies:\n${lines.join('')}`
/**
 * Both answers are made before the server starts, so compressing and encrypting are not part of
 * any time.
 */
const answers = new Map([
  ['/compressed', gzipSync(subscription)],
  ['/encrypted', Buffer.from(JSON.stringify(encryptSubscription(subscription, 'encrypted')))],
])

await using cleanUp = new AsyncDisposableStack()
/**
 * No content-encoding is sent, so opening the compressed answer is left to the one who receives
 * it.
 */
const server = createServer(({ url = '' }, response) => response.end(answers.get(url)))
const origin = `http://127.0.0.1:${await listen(server, cleanUp)}`

const [{ code: script }] = await buildModule('bench/downloads.page.ts')

const host = await startHost({
  dataFolder: scratchFolder(cleanUp),
  // The host serves this small page in place of the app, so the script runs at the host's own
  // address.
  pages:
    () =>
    ({ url }, response) => {
      const isScript = url === '/page.js'
      response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html')
      response.end(
        isScript ? script : '<!doctype html><script type="module" src="/page.js"></script>',
      )
    },
})
cleanUp.defer(() => host.close())
await using browser = await launchChromium()
const page = await browser.newPage()
await page.goto(host.pageAddress())
// The script sets this function in its last step, after it has connected to the device, so its
// presence means that the page is ready.
await page.waitForFunction('globalThis.download')

const devTools = await page.context().newCDPSession(page)
// With threadTicks the figures count the time that the thread really worked, not the time that it
// waited for the download.
await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })

const figures: Record<string, object> = {}
// These functions open an answer on the plain side, which the app does for itself as part of its
// download.
for (const [kind, open] of Object.entries({
  compressed: promisify<Buffer, Buffer>(gunzip),
  encrypted: (content: Buffer) => openEnvelope(content, `${origin}/encrypted`),
})) {
  const url = `${origin}/${kind}`
  const plain: number[] = []
  const app: number[] = []
  const busy: number[] = []
  for (let round = 0; round < rounds; round++) {
    const start = performance.now()
    // The first event brings just the headers; buffer then collects the body, so the plain time
    // covers the whole download and the opening.
    const [answer] = await once(get(url), 'response')
    await open(await buffer(answer))
    plain.push(performance.now() - start)

    // The busy time is an upper limit for how long the page was blocked.
    const before = await busyTime(devTools)
    // The time is taken inside the page, so the way from this process to the browser and back
    // isn't in it.
    app.push(
      await page.evaluate((url) => (globalThis as unknown as DownloadsPage).download(url), url),
    )
    // The counter keeps growing, so the work of one download is the difference between two
    // readings.
    busy.push((await busyTime(devTools)) - before)
  }
  figures[kind] = {
    'plain (ms)': Math.round(median(plain)),
    'app (ms)': Math.round(median(app)),
    ratio: (median(app) / median(plain)).toFixed(2),
    'work of the page (ms)': Math.round(median(busy)),
    'at most': Math.round(Math.max(...busy)),
  }
}
console.table(figures)
