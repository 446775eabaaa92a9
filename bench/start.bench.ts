// From the command behind `npm start` until the shell can be used, beside a bare Node server with an empty React page.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import { chromium } from 'playwright-core'
import { build, type Rolldown } from 'vite'
import { buildPage } from '../tools/build-page.ts'
import { findChromium } from '../tools/chromium.ts'

const rounds = 9
const folder = mkdtempSync(join(tmpdir(), 'torvane-bench-'))
const emptyPage = join(folder, 'page.html')
writeFileSync(
  emptyPage,
  `<!doctype html><body><script type=module>${await buildEmptyPage()}</script>`,
)
const bareServer = `const page = require('node:fs').readFileSync(process.argv[1])
  require('node:http').createServer((_, response) => response.end(page))
  .listen(0, '127.0.0.1', function () { console.log('http://127.0.0.1:' + this.address().port) })`

await buildPage()
const browser = await chromium.launch({ executablePath: findChromium() })

const bare: Times[] = []
const app: Times[] = []
for (let round = 0; round < rounds; round++) {
  bare.push(await start(['-e', bareServer, emptyPage], 'main', 'main'))
  const command = ['tools/run.mjs', 'start', '--no-open', '--data', join(folder, 'data')]
  app.push(await start(command, '.launch, .shell', '.shell'))
}
await browser.close()
rmSync(folder, { recursive: true })

const parts = Object.keys(app[0] as Times) as (keyof Times)[]
console.table(
  Object.fromEntries(
    parts.map((part) => {
      const [plain, ours] = [median(bare, part), median(app, part)]
      return [part, { 'bare, ms': plain, 'Torvane, ms': ours, 'longer by': ours - plain }]
    }),
  ),
)

interface Times {
  host: number
  page: number
  'launch steps': number
  'all together': number
}

/** Starts a server that prints its address, and opens its page. */
async function start(args: string[], firstScreen: string, usable: string): Promise<Times> {
  const began = performance.now()
  const server = spawn(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit'] })
  const address = await readAddress(server.stdout)
  const host = performance.now() - began

  const page = await browser.newPage()
  await page.addInitScript(noteWhenShown, [firstScreen, usable])
  await page.goto(address)
  const shown = await page.waitForFunction(() => {
    const { times } = globalThis as unknown as Noted
    return times.every((time) => time > 0) && times
  })
  const [first = 0, last = 0] = (await shown.jsonValue()) as number[]
  await page.close()
  server.kill()
  await once(server, 'exit')
  return { host, page: first, 'launch steps': last - first, 'all together': host + last }
}

async function readAddress(output: Readable): Promise<string> {
  for await (const text of output.iterator({ destroyOnReturn: false })) {
    const address = /http:\S+/.exec(String(text))?.[0]
    if (address) return address
  }
  throw new Error('The server has ended')
}

interface Noted {
  times: number[]
}

/** Runs in the page, whose clock starts with the navigation. */
function noteWhenShown(selectors: string[]): void {
  // The tools that watch this page read all scripts again for each line of the log.
  console.info = () => {}
  const times = selectors.map(() => 0)
  Object.assign(globalThis, { times })
  new MutationObserver(() => {
    for (const [index, selector] of selectors.entries()) {
      if (document.querySelector(selector)) times[index] ||= performance.now()
    }
  }).observe(document, { childList: true, subtree: true })
}

async function buildEmptyPage(): Promise<string> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, rolldownOptions: { input: 'bench/start.page.tsx' } },
  })) as Rolldown.RolldownOutput
  return output[0].code
}

function median(times: Times[], part: keyof Times): number {
  const sorted = times.map((time) => time[part]).sort((a, b) => a - b)
  return Math.round(sorted[rounds >> 1] as number)
}
