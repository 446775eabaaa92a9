// Downloads and requests through the proxy core, beside direct ones, and beside a core without rules and app access.

import { execFile } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer, request } from 'node:http'
import { type AddressInfo, connect, type Socket } from 'node:net'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads'
import { type ChannelEvent, coreChannel, serviceChannel } from '../device/channels.ts'
import { startHost } from '../host/host.ts'
import { openPage } from '../host/testing/open-page.ts'
import { scratchFolder } from '../tools/scratch-folder.ts'
import { connectionsPerSecond, startBareRelay } from './measuring/connections.ts'
import { median } from './measuring/figures.ts'

const gigabyte = 2 ** 30

// This file is also the code of its own workers: the main thread compares, a worker given 'relay'
// runs the bare relay, and one without data becomes the server.
if (isMainThread) await compare()
else if (workerData === 'relay') parentPort?.postMessage(await startBareRelay())
else serve()

/** Starts a server that sends as many bytes as the path says. */
function serve() {
  // One part of 64 KiB is sent again and again, so making the content costs next to nothing during
  // a download.
  const part = Buffer.alloc(2 ** 16)
  const server = createServer(({ url = '' }, response) => {
    let left = Number(url.slice(1))
    response.setHeader('content-length', left)
    const send = () => {
      while (left > 0) {
        // subarray stops at the end of the buffer, so 100,000 bytes go out as 65,536 and then
        // 34,464.
        const next = part.subarray(0, left)
        left -= next.length
        // A false from write means that the buffer of the response is full. Sending goes on at
        // 'drain', or else the whole gigabyte would pile up in memory. The part just written is
        // already taken off what is left, so it isn't sent twice.
        if (!response.write(next)) return response.once('drain', send)
      }
      response.end()
    }
    send()
  })
  // Port 0 lets the system choose a free one, and the message tells it to the main thread.
  server.listen(0, '127.0.0.1', () =>
    parentPort?.postMessage((server.address() as AddressInfo).port),
  )
}

async function compare() {
  await using cleanUp = new AsyncDisposableStack()
  // On a thread of its own, the server doesn't hold up the event loop of the client that takes the
  // times.
  const server = new Worker(new URL(import.meta.url))
  cleanUp.defer(() => void server.terminate())
  const [page] = await once(server, 'message')

  const rules = Array.from({ length: 50_000 }, (_, number) =>
    number % 2 > 0
      ? `DOMAIN-SUFFIX,host-${number}.example.com,REJECT`
      : `IP-CIDR,10.${number >> 8}.${number & 255}.0/24,REJECT`,
  )
  const plain = await startCore(17_890, ['MATCH,DIRECT'], cleanUp)
  const ruled = await startCore(17_891, [...rules, 'MATCH,DIRECT'], cleanUp)
  // This needs the core on port 17,890 as its side without app access, so it can't run before that
  // one has started.
  await compareAppAccess(page, cleanUp)

  const relay = new Worker(new URL(import.meta.url), { workerData: 'relay' })
  cleanUp.defer(() => void relay.terminate())
  const [relayPort] = await once(relay, 'message')
  const rates: Record<'bare' | 'core', number[]> = { bare: [], core: [] }
  for (let round = 0; round < 9; round++) {
    rates.bare.push(await connectionsPerSecond(relayPort, page))
    rates.core.push(await connectionsPerSecond(17_890, page))
  }
  const [bare = 0, core = 0] = [rates.bare, rates.core].map(median)
  console.log(
    `connections a second, with a page open: ${core.toFixed()}, through a bare relay ${bare.toFixed()} (ratio ${(core / bare).toFixed(2)})`,
  )

  // Each rate is divided by that of the relay in the same round, so 0.50 means half as many
  // connections.
  const ratios = rates.core.map((rate, round) => (rate / (rates.bare[round] ?? 0)).toFixed(2))
  console.log(`round by round, from a cold start: ${ratios.join(' ')}`)

  // The first way must stay the direct one, because the ratios below are taken against the first
  // entry of the map.
  const ways = { 'without the core': page, 'through HTTP': 17_890, 'through a tunnel': 17_890 }
  const times = new Map<string, number[]>()
  for (let round = 0; round < 5; round++) {
    for (const [way, port] of Object.entries(ways)) {
      const start = performance.now()
      const length = await download(way, port, page)
      // A download that was cut short would look fast, so its length is checked before its time
      // counts.
      if (length !== gigabyte) throw new Error(`${length} bytes arrived`)
      times.set(way, [...(times.get(way) ?? []), performance.now() - start])
    }
  }
  const [shortest = 0] = [...times.values()].map(median)
  const rows = [...times].map(([way, taken]) => {
    // Bytes divided by 1000 and by milliseconds are megabytes a second: a gigabyte in 1000 ms
    // gives 1074. A way that takes twice as long as the direct one gets the ratio 0.50.
    const speed = gigabyte / 1000 / median(taken)
    const ratio = shortest / median(taken)
    return [`1 GB ${way}`, { 'MB/s': speed.toFixed(), ratio: ratio.toFixed(2) }]
  })
  console.table(Object.fromEntries(rows))

  // allSettled waits for the whole thousand and counts the failures, where Promise.all would stop
  // at the first one.
  const many = Array.from({ length: 1000 }, () => ask(17_890, page, 100_000))
  const failed = (await Promise.allSettled(many)).filter(({ status }) => status === 'rejected')
  console.log(`1,000 connections at once: ${failed.length} failed`)

  const requests: Record<'plain' | 'ruled', number[]> = { plain: [], ruled: [] }
  for (let round = 0; round < 3000; round++) {
    for (const [kind, port] of [
      ['plain', 17_890],
      ['ruled', 17_891],
    ] as const) {
      const start = performance.now()
      await ask(port, page, 100)
      // The first 1000 rounds are for warming up, which leaves 2000 times for each core.
      if (round >= 1000) requests[kind].push(performance.now() - start)
    }
  }
  // Medians of 0.50 and 0.55 ms are told as 10.0 % more.
  const [without = 0, withRules = 0] = [requests.plain, requests.ruled].map(median)
  console.log(
    `a short request: ${without.toFixed(3)} ms, with 50,000 rules ${withRules.toFixed(3)} ms ` +
      `(${((withRules / without - 1) * 100).toFixed(1)} % more)`,
  )
  console.log(`setup with 50,000 rules: ${ruled.toFixed()} ms (with one: ${plain.toFixed()} ms)`)
}

/** Runs before the many connections, whose closed sockets would fill the kernel's table for a minute. */
async function compareAppAccess(page: number, cleanUp: AsyncDisposableStack) {
  const data = scratchFolder(cleanUp)
  mkdirSync(join(data, 'applications'))
  const entry = '[Desktop Entry]\nType=Application\nName=curl\nExec=curl'
  writeFileSync(join(data, 'applications', 'curl.desktop'), entry)
  // The variable is set before the host starts, so that its folder of applications is the one with
  // curl in it.
  process.env.XDG_DATA_HOME = data
  await startCore(17_892, ['MATCH,DIRECT'], cleanUp, ['curl'])

  const clients = {
    'a running program': async (port: number) => {
      const start = performance.now()
      await ask(port, page, 100)
      return performance.now() - start
    },
    'a new process': async (port: number) => {
      // The option -q keeps curl from reading its settings file and works only in first place. The
      // empty --noproxy overrides exceptions from the environment, so that even localhost goes
      // through the proxy. The path /0 has an empty body, which leaves the time as the only
      // output.
      const words = ['-q', '--noproxy', '', '-x', `127.0.0.1:${port}`, '-w', '%{time_total}']
      const { stdout } = await promisify(execFile)('curl', [...words, `http://localhost:${page}/0`])
      // curl tells seconds and takes them itself, so the start of the process is not part of the
      // time.
      return Number(stdout) * 1000
    },
  }
  for (const [client, time] of Object.entries(clients)) {
    const times: Record<'off' | 'on', number[]> = { off: [], on: [] }
    for (let round = 0; round < 100; round++) {
      // Both cores are asked in each round, so that a change in the machine's load affects them
      // alike.
      times.off.push(await time(17_890))
      times.on.push(await time(17_892))
    }
    const [off = 0, on = 0] = [times.off, times.on].map(median)
    console.log(
      `a connection of ${client}: ${off.toFixed(1)} ms, with app access ${(on - off).toFixed(1)} ms more`,
    )
  }
}

/** Starts a host with a page that gets all events of its core. Returns how long the setup took, in milliseconds. */
async function startCore(
  port: number,
  rules: string[],
  cleanUp: AsyncDisposableStack,
  rejectList: string[] = [],
) {
  const home = scratchFolder(cleanUp)
  const host = await startHost({ dataFolder: home })
  cleanUp.defer(() => host.close())
  const { channels } = (await openPage(host.pageAddress()).connection).device
  // Reports are parsed and then dropped, so the page has the work of reading them while the core
  // is measured.
  const read = ({ method, argument }: ChannelEvent) =>
    method === 'reports' && JSON.parse(String(argument))
  // Following goes on in the background for as long as the page is connected, so it isn't awaited,
  // and the catch keeps its end from becoming an unhandled rejection.
  channels.follow(serviceChannel, read, new AbortController().signal).catch(() => {})
  await channels.call(serviceChannel, 'init')
  const invoke = async (method: string, options = {}) => {
    const call = JSON.stringify({ id: '', method, arguments: options })
    // The core tells a failure inside its reply, not by a rejected call, so the error is thrown
    // here to stop the benchmark.
    const { error } = JSON.parse(String(await channels.call(coreChannel, 'invoke', call)))
    if (error) throw new Error(error.message)
  }
  const lines = [`mixed-port: ${port}`, 'rules:', ...rules.map((rule) => `  - ${rule}`)]
  // The file is written before the clock starts, so that the time covers config.setup alone.
  writeFileSync(join(home, 'config.yaml'), lines.join('\n'))
  const start = performance.now()
  await invoke('config.setup')
  const took = performance.now() - start
  // An empty list leaves app access off, as for the first two cores.
  const accessControlProps = { enable: rejectList.length > 0, mode: 'rejectSelected', rejectList }
  await invoke('vpn.prepare', { ipv6: true, routeAddress: [], accessControlProps })
  await invoke('listener.start')
  return took
}

/**
 * The direct way asks the server for a path, HTTP asks the proxy for a full address, and the
 * tunnel asks for a path over a socket that the proxy has already connected to the server.
 */
async function download(way: string, port: number, page: number): Promise<number> {
  const target = `127.0.0.1:${page}`
  let length = 0
  let socket: Socket | undefined
  if (way === 'through a tunnel') {
    socket = connect(port, '127.0.0.1')
    socket.write(`CONNECT ${target} HTTP/1.1\r\n\r\n`)
    // The answer to CONNECT has to be taken off the socket first, or the request would read it as
    // its own response.
    await once(socket, 'data')
  }
  const path = way === 'through HTTP' ? `http://${target}/${gigabyte}` : `/${gigabyte}`
  const options = socket ? { createConnection: () => socket } : { port }
  const [answer] = await once(request({ ...options, path }).end(), 'response')
  answer.on('data', (part: Buffer) => (length += part.length))
  await once(answer, 'end')
  socket?.destroy()
  return length
}

async function ask(port: number, page: number, length: number): Promise<void> {
  const path = `http://localhost:${page}/${length}`
  // Without an agent each request opens a new connection, so the cost of connecting is part of
  // what is measured.
  const [answer] = await once(request({ port, path, agent: false }).end(), 'response')
  // The body is thrown away, but it has to be read, since 'end' doesn't come before that.
  answer.resume()
  await once(answer, 'end')
  if (answer.statusCode !== 200) throw new Error(`Answered ${answer.statusCode}`)
}
