// The channel between a page in Chromium and the host, beside a plain socket that sends back what it is sent.
import { readdirSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { transformWithOxc } from 'vite'
import { WebSocketServer } from 'ws'
import type { Device } from '../device/device.ts'
import { greet, serveDevice } from '../host/page/connection.ts'
import { listen } from '../service/http/listen.ts'
import { launchChromium } from '../tools/chromium.ts'

/**
 * The ids lie above 2 ** 53, where a number would lose its last digits, so they are bigints.
 * JSON.stringify throws on a bigint, which is why measure turns them into strings before it times
 * the JSON.
 */
const rows = Array.from({ length: 75_000 }, (_, row) => [
  BigInt(row) + 2n ** 60n,
  'DOMAIN-SUFFIX',
  `host-${row}.example.com`,
  `Group ${row % 9}`,
  null,
  row * 1000,
  row % 2,
  'a0',
])
/**
 * Only these three methods are called by measure, so the cast to Device further down holds as long
 * as no other part of a device is asked for.
 */
const service = {
  nothing: async () => {},
  echo: async (value: unknown) => value,
  rows: async () => rows,
}

const scripts = new Map<string, string>()
// A browser can't run TypeScript, so the types are stripped before the server starts. The keys
// keep the ending .ts, because the modules import each other by that name. The paths are relative,
// so the working directory must be the root of the project.
for (const name of readdirSync('device')) {
  const path = `/device/${name}`
  scripts.set(path, (await transformWithOxc(readFileSync(`.${path}`, 'utf8'), path)).code)
}
const server = createServer(({ url = '' }, response) => {
  const script = scripts.get(url)
  // A browser refuses a module script that isn't sent as JavaScript. An address without a script
  // gets the empty page.
  response.setHeader('content-type', script ? 'text/javascript' : 'text/html')
  // Only a cross-origin isolated page has a clock that is precise enough.
  response.setHeader('cross-origin-opener-policy', 'same-origin')
  response.setHeader('cross-origin-embedder-policy', 'require-corp')
  response.end(script ?? '<!doctype html>')
})
/**
 * The limit is 67,108,864 bytes, which leaves room for the 20,000,000 bytes of the echo. A larger
 * message would close the connection.
 */
const sockets = new WebSocketServer({ server, maxPayload: 2 ** 26 })
sockets.on('connection', (socket, { url }) => {
  // The return keeps the plain socket away from the greeting and the device, so it carries nothing
  // but the echo.
  if (url === '/plain') return socket.on('message', (message) => socket.send(message))
  greet(socket, { secret: '', anotherPage: false })
  serveDevice({ service } as unknown as Device, socket)
})
await using cleanUp = new AsyncDisposableStack()
const port = await listen(server, cleanUp)

// Disposal runs in reverse order, so the browser closes before the server that its page is
// connected to.
await using browser = await launchChromium()
const page = await browser.newPage()
await page.goto(`http://127.0.0.1:${port}`)
/**
 * Playwright sends the source text of measure to the page, so that function can use its argument
 * and what it defines or imports itself, but no value of this module.
 */
const { calls, bytes, bytesPause, bulk } = await page.evaluate(measure, port)
console.table({
  'a call, there and back': compare(calls),
  '20 MB of bytes, there and back': compare(bytes),
})
console.log(
  `20 MB of bytes pause the page for ${bytesPause.channel.toFixed()} ms at most, ` +
    `over a plain socket for ${bytesPause.plain.toFixed()} ms`,
)
console.log(
  `75,000 rows: ${bulk.total.toFixed()} ms, the page paused for ${bulk.pause.toFixed()} ms at most; ` +
    `their JSON alone pauses it for ${bulk.json.toFixed()} ms`,
)

/**
 * The ratio is ours over plain: 0.3 ms beside 0.2 ms gives 1.50.
 */
function compare([ours, plain]: number[]) {
  const inMilliseconds = { channel: ours?.toFixed(3), 'plain socket': plain?.toFixed(3) }
  return { ...inMilliseconds, ratio: ((ours ?? 0) / (plain ?? 0)).toFixed(2) }
}

/** Runs in the page. */
async function measure(port: number) {
  // With the path in a variable, TypeScript doesn't try to resolve it, and the page fetches it
  // from the server above.
  const module = '/device/client.ts'
  const { openConnection } = (await import(module)) as typeof import('../device/client.ts')
  const { device } = await openConnection(new WebSocket(`ws://127.0.0.1:${port}/`), () => {})
  const channel = (device as unknown as { service: typeof service }).service

  const plainSocket = new WebSocket(`ws://127.0.0.1:${port}/plain`)
  plainSocket.binaryType = 'arraybuffer'
  await new Promise((resolve) => plainSocket.addEventListener('open', resolve))
  // The next message counts as the answer, whatever it holds, so two of these calls must not
  // overlap.
  const plain = (message: Uint8Array<ArrayBuffer>) =>
    new Promise((resolve) => {
      plainSocket.addEventListener('message', resolve, { once: true })
      plainSocket.send(message)
    })

  // The tasks take turns within a round, so that warming up or a busy machine affects them alike.
  const median = async (rounds: number, ...tasks: (() => Promise<unknown>)[]) => {
    const times = tasks.map((): number[] => [])
    for (let round = 0; round < rounds; round++) {
      for (const [index, task] of tasks.entries()) {
        const start = performance.now()
        await task()
        times[index]?.push(performance.now() - start)
      }
    }
    // The comparison is needed because sort would otherwise order numbers as text. Of 15 times
    // this takes index 7, the middle one; of 2000 it takes index 1000, the upper of the two in the
    // middle.
    return times.map((all) => all.sort((a, b) => a - b)[rounds >> 1] as number)
  }

  const small = new Uint8Array(30)
  const large = new Uint8Array(20_000_000)
  const calls = await median(
    2000,
    () => channel.nothing(),
    () => plain(small),
  )
  const bytes = await median(
    15,
    () => channel.echo(large),
    () => plain(large),
  )

  /** Returns the longest time for which a task blocks the page. */
  const longestPause = async (task: () => Promise<unknown>) => {
    const beat = new MessageChannel()
    let last = performance.now()
    let longest = 0
    // The two ports keep a message going round, and a blocked page can't deliver it. Beats at 0, 1
    // and 41 ms therefore make 40 ms the longest pause. Setting onmessage also starts the port,
    // which addEventListener alone would not.
    beat.port1.onmessage = () => {
      const now = performance.now()
      longest = Math.max(longest, now - last)
      last = now
      beat.port2.postMessage('')
    }
    const nextBeat = () =>
      new Promise((resolve) => beat.port1.addEventListener('message', resolve, { once: true }))
    beat.port2.postMessage('')
    // The first beat shows that the loop is running before the task starts, and the one after the
    // task counts a block at its very end.
    await nextBeat()
    await task()
    await nextBeat()
    // Without this the beats would go on forever and disturb the later measurements.
    beat.port1.close()
    return longest
  }
  const bytesPause = { channel: Infinity, plain: Infinity }
  for (let round = 0; round < 10; round++) {
    const ours = await longestPause(() => channel.echo(large))
    // Noise can only lengthen a pause, so the least of the ten longest pauses is kept.
    bytesPause.channel = Math.min(bytesPause.channel, ours)
    bytesPause.plain = Math.min(bytesPause.plain, await longestPause(() => plain(large)))
  }
  const bulk = { total: Infinity, pause: Infinity, json: Infinity }
  const json = JSON.stringify(await channel.rows(), (_, value) =>
    typeof value === 'bigint' ? String(value) : value,
  )
  for (let round = 0; round < 10; round++) {
    const start = performance.now()
    bulk.pause = Math.min(bulk.pause, await longestPause(() => channel.rows()))
    bulk.total = Math.min(bulk.total, performance.now() - start)
    // The parse runs synchronously within the task, so it falls between two beats as one block.
    bulk.json = Math.min(bulk.json, await longestPause(async () => JSON.parse(json)))
  }
  return { calls, bytes, bytesPause, bulk }
}
