// From the command behind `npm start` until a guest and a signed-in person can use the app, beside a bare Node server
// with an empty React page.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { build, type Rolldown } from 'vite'
import { startService } from '../service/service.ts'
import document from '../service/testing/platform.json' with { type: 'json' }
import { buildPage } from '../tools/build-page.ts'
import { requireChromium } from '../tools/chromium.ts'
import { storeSession } from '../tools/testing/store-session.ts'
import { median } from './measuring/figures.ts'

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

// Developer tools slow a page down, so this one only writes to the browser's log.
const browserOptions = [
  '--headless',
  '--no-sandbox',
  '--remote-debugging-port=0',
  '--enable-logging=stderr',
  `--user-data-dir=${join(folder, 'browser')}`,
]
const browser = spawn(await requireChromium(), browserOptions, {
  stdio: ['ignore', 'ignore', 'pipe'],
})
const [, browserAddress] = await read(browser.stderr, /listening on ws:\/\/([^/]+)/)

const bare: Times[] = []
const guest: Times[] = []
const signedIn: Times[] = []
const dataOf = { guest: join(folder, 'guest'), signedIn: join(folder, 'signed-in') }
await signIn(dataOf.signedIn)
for (let round = 0; round < rounds; round++) {
  bare.push(await start(['-e', bareServer, emptyPage], /"shown"/))
  guest.push(await startTorvane(dataOf.guest))
  signedIn.push(await startTorvane(dataOf.signedIn))
}
browser.kill()
await once(browser, 'exit')
rmSync(folder, { recursive: true })

for (const [visitor, app, aim] of [
  ['a guest', guest, 400],
  ['demo, signed in', signedIn, 1100],
] as const) {
  console.log(`The start for ${visitor}:`)
  console.table(
    Object.fromEntries(
      (Object.keys(app[0] as Times) as (keyof Times)[]).map((part) => {
        const [plain, ours] = [bare, app].map((all) =>
          Math.round(median(all.map((times) => times[part]))),
        ) as [number, number]
        const row = { 'bare, ms': plain, 'Torvane, ms': ours, 'longer by': ours - plain }
        return [part, part === 'usable' ? { ...row, 'aim, at most': aim } : row]
      }),
    ),
  )
}

interface Times {
  host: number
  page: number
  'launch steps': number
  usable: number
  /** Until the largest element of the first screen has been painted too, after its fade-in. */
  painted: number
}

async function startTorvane(dataFolder: string): Promise<Times> {
  const command = ['tools/run.mjs', 'start', '--no-open', '--data', dataFolder]
  return await start(command, /launch core .* launch lineTest took \d+ms/s)
}

/** Stores the session of an account with a plan, as its last visit left it. */
async function signIn(dataFolder: string): Promise<void> {
  await using cleanUp = new AsyncDisposableStack()
  mkdirSync(dataFolder, { mode: 0o700 })
  writeFileSync(join(dataFolder, 'host.lock'), '') // Marks the folder as Torvane's own.
  const service = await startService(document, cleanUp, { file: join(dataFolder, 'service.json') })
  await storeSession(dataFolder, service, 'demo')
}

/** Starts a server that prints its address, and opens its page, which logs when it can be used. */
async function start(command: string[], usable: RegExp): Promise<Times> {
  const began = performance.now()
  const passed = () => performance.now() - began
  const server = spawn(process.execPath, command, { stdio: ['ignore', 'pipe', 'inherit'] })
  const [address] = await read(server.stdout, /http:\S+/)
  const host = passed()
  const page = JSON.parse(await ask(`new?${encodeURIComponent(address)}`))
  const [log] = await read(browser.stderr, usable)
  const all = passed()
  const steps = log.matchAll(/ took (\d+)ms/g).reduce((sum, [, time]) => sum + Number(time), 0)
  const painted = (await paintedAt(page.webSocketDebuggerUrl)) - performance.timeOrigin - began
  await ask(`close/${page.id}`)
  server.kill()
  await once(server, 'exit')
  return { host, page: all - host - steps, 'launch steps': steps, usable: all, painted }
}

/** When the largest element was painted, as a timestamp. Asked for later, so that this slows nothing down. */
async function paintedAt(pageSocket: string): Promise<number> {
  await wait(600)
  const expression = `new Promise((resolve) => new PerformanceObserver((paints) => {
    const last = paints.getEntries().at(-1)
    if (last.element && !last.element.closest('.launch')) resolve(performance.timeOrigin + last.startTime)
  }).observe({ type: 'largest-contentful-paint', buffered: true }))`
  const socket = new WebSocket(pageSocket)
  await once(socket, 'open')
  const params = { expression, awaitPromise: true }
  socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }))
  const [{ data }] = await once(socket, 'message')
  socket.close()
  return JSON.parse(data).result.result.value
}

/** Asks the browser to open or close a page. */
async function ask(what: string): Promise<string> {
  const answer = await fetch(`http://${browserAddress}/json/${what}`, { method: 'PUT' })
  return await answer.text()
}

/** Waits until the output from now on matches the pattern. */
async function read(output: Readable, pattern: RegExp): Promise<RegExpExecArray> {
  let text = ''
  for await (const part of output.iterator({ destroyOnReturn: false })) {
    text += part
    const found = pattern.exec(text)
    if (found) return found
  }
  throw new Error(`No ${pattern} in: ${text}`)
}

async function buildEmptyPage(): Promise<string> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, rolldownOptions: { input: 'bench/start.page.tsx' } },
  })) as Rolldown.RolldownOutput
  return output[0].code
}
