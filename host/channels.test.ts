/*
 * Drives real core processes through the same channels that a page uses, and checks what becomes
 * of the connection when the page, the core or the host goes away. Most tests call the service and
 * the core through `openChannels`, whose `follow` plays a page that comes and leaves. Two tests
 * start a core directly, without the service. Those about a connection without a page begin with
 * `leftConnection`, which fakes the clock, so that waits of a minute pass at once. What a request
 * through the proxy port returns tells the state of the connection.
 */
import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { expect, it, vi } from 'vitest'
import { type ChannelEvent, coreChannel, serviceChannel } from '../device/channels.ts'
import type { CoreAnswer, CoreMethods } from '../device/core-protocol.ts'
import { fakeTimers } from '../tools/testing/fake-timers.ts'
import { createChannels } from './channels.ts'
import { startCore } from './core/core-process.ts'
import { killCore } from './core/testing/kill-core.ts'
import { echoPage, fetchThrough, freePort } from './core/testing/test-core.ts'
import { temporaryFolder, testCleanUp } from './testing/test-device.ts'
import { listen } from './testing/test-server.ts'

// Spies on the real `fork`, so that a test can count the core's processes.
vi.mock(import('node:child_process'), async (original) => {
  const real = await original()
  // The spy still starts real processes. Its last result is the newest core, which tests kill or
  // disconnect, and single calls can be replaced to make a start fail.
  return { ...real, fork: vi.fn(real.fork) as typeof real.fork }
})

function openChannels() {
  const home = temporaryFolder()
  const cleanUp = testCleanUp()
  const channels = createChannels({ home, iconCache: home, cleanUp })
  const service = (method: string, argument?: unknown) =>
    channels.call(serviceChannel, method, argument)
  const core = async (method: keyof CoreMethods, options?: object): Promise<CoreAnswer> => {
    // The method's name doubles as the id of the call, so an answer can be recognised by it.
    const call = JSON.stringify({ id: method, method, arguments: options })
    return JSON.parse(String(await channels.call(coreChannel, 'invoke', call)))
  }
  // Plays a page. `channels.follow` registers it before its first wait, so the page counts as
  // there as soon as this returns. `leave` waits for the rejection, which comes after the service
  // has been told that the page is gone.
  const follow = () => {
    const events: ChannelEvent[] = []
    const page = new AbortController()
    const followed = channels.follow(serviceChannel, (event) => events.push(event), page.signal)
    const leave = async () => {
      page.abort()
      await expect(followed).rejects.toThrow('aborted')
    }
    return { events, leave }
  }
  return { home, channels, service, core, follow }
}

it('keeps core and connection going while the page reloads', async () => {
  const { home, service, core, follow } = openChannels()
  expect((await core('core.initialized')).error?.code).toBe('core_unavailable')
  expect(await service('init')).toBe('')
  const page = follow()
  await core('core.init', { 'home-dir': home, version: '1.0.0' })
  expect(await service('start', 2)).toBe(true)
  // The number 1 is lower than the 2 of the last start, so this stop comes too late and changes
  // nothing.
  expect(await service('stop', 1), 'overtaken').toBe(false)
  const startedAt = await service('getRunTime')
  expect(startedAt).toBeGreaterThan(0)

  await page.leave()
  expect(await service('init')).toBe('')
  expect((await core('core.initialized')).result).toBe(true)
  // After a reload the numbers begin again: 1 is accepted, although the page before had reached 2.
  expect(await service('start', 1)).toBe(true)
  // With a precision of -2, the values may differ by less than 100 / 2 = 50. The connection thus
  // keeps its start time instead of getting a new one.
  expect(await service('getRunTime')).toBeCloseTo(startedAt as number, -2)
  expect(await service('stop', 2)).toBe(true)
  expect(await service('getRunTime')).toBe(0)
})

/** A core with its port open, and no page. */
async function openPort() {
  const [home, port] = [temporaryFolder(), await freePort()]
  const host = await startCore(home, vi.fn(), vi.fn())
  const call = (method: string) => host.invoke(JSON.stringify({ id: '', method }))
  // JSON is valid YAML, so the configuration needs no YAML writer. It has to be in place before
  // `config.setup`.
  writeFileSync(
    join(home, 'config.yaml'),
    JSON.stringify({ 'mixed-port': port, rules: ['MATCH,DIRECT'] }),
  )
  await call('config.setup')
  await call('listener.start')
  return { home, port, host }
}

it('lets no download look complete that is cut off when the host ends', async () => {
  const { home, port, host } = await openPort()
  // The server sends a part and never ends the connection, so an end that the client sees comes
  // from the proxy. Without a listener, an error of the socket would end the test run.
  const server = createServer((socket) => void socket.on('error', () => {}).write('half'))
  const half = await listen(server)
  const client = connect(port, '127.0.0.1')
  client.write(`CONNECT 127.0.0.1:${half} HTTP/1.1\r\n\r\n`)
  await once(client, 'readable')
  // An orderly end would let `text` resolve with the part received, as if that were the whole. The
  // expectation is attached before the kill, so that the rejection finds a handler.
  const heard = expect(text(client)).rejects.toThrow('ECONNRESET')
  // As when the terminal is closed.
  killCore(home, 'SIGHUP')
  await host.stop()
  await heard
})

it('leaves no core behind when the host is killed', async () => {
  const { port } = await openPort()
  const page = `http://127.0.0.1:${await echoPage()}/`
  // A failed request resolves to its error code, so that success and failure can be compared in
  // the same way.
  const ask = () => fetchThrough({ protocol: 'http', port }, page).catch(({ code }) => code)
  expect(await ask()).toBe(works)
  const { value: core } = vi.mocked(fork).mock.results.at(-1) as { value: ChildProcess }
  // Closes the channel between host and core from the host's side, as the host's death would,
  // while the test itself lives on.
  core.disconnect()
  // The core may still take a request that arrives together with this news.
  await ask()
  expect(await ask()).toBe(off)
})

it('stands in for a page that is gone, or lets nothing through', async () => {
  const { home, service, core, follow } = openChannels()
  const [port, page] = [await freePort(), await echoPage()]
  const ask = () =>
    fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`).catch(({ code }) => code)
  const leave = async (...calls: object[]) => {
    await service('onPageGone', JSON.stringify(calls))
    // Handing over the calls must not disturb the connection while the page is still there.
    expect(await ask()).toBe('GET / ')
    await follow().leave()
    await service('init')
    return await ask()
  }
  await service('init')
  const path = join(home, 'config.yaml')
  writeFileSync(path, JSON.stringify({ 'mixed-port': port, rules: ['MATCH,DIRECT'] }))
  await core('config.setup')
  await core('listener.start')
  await service('start', 1)
  // A selection that names no group does no harm: the port goes on answering. The port number 0.5
  // below can't be applied, and then requests are refused, although another call follows it.
  const select = { method: 'proxy.select', arguments: {} }
  expect(await leave(select)).toBe('GET / ')
  const impossible = { method: 'config.update', arguments: { 'mixed-port': 0.5 } }
  expect(await leave(impossible, select)).toBe('refused 403')
  await core('config.setup')
  // This alone leaves the port open, as the first request in `leave` still expects an answer. The
  // port closes once the page has gone.
  await service('stop', 1)
  expect(await leave(), 'half closed').toBe('ECONNREFUSED')
})

/** A connection that only works by the line that the page chose last, and whose page is gone. */
async function leftConnection() {
  // `setInterval` isn't in the list and keeps real time, as do sockets and processes.
  fakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance', 'Date'] })
  // A start time of 0 would mean that the connection is stopped.
  vi.advanceTimersByTime(1)
  const { home, service, core, follow } = openChannels()
  const [port, page] = [await freePort(), await echoPage()]
  const ask = () =>
    fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`).catch(({ code }) => code)
  await service('init')
  await core('core.init', { 'home-dir': home, version: '' })
  // The group begins with its first entry, REJECT. A request that gets through therefore proves
  // that the stored `proxy.select` was applied, also in a core that was started anew.
  const groups = [{ name: 'Lines', type: 'select', proxies: ['REJECT', 'DIRECT'] }]
  const configuration = { 'mixed-port': port, 'proxy-groups': groups, rules: ['MATCH,Lines'] }
  writeFileSync(join(home, 'config.yaml'), JSON.stringify(configuration))
  await core('config.setup')
  await core('listener.start')
  await service('start', 1)
  const select = { 'group-name': 'Lines', 'proxy-name': 'DIRECT' }
  await service('onPageGone', JSON.stringify([{ method: 'proxy.select', arguments: select }]))
  await follow().leave()
  await expect.poll(ask).toBe(works)
  const answers = (answer: string) => expect.poll(ask).toBe(answer)
  /** Kills the core, and waits until the host knows it. */
  const kill = async () => {
    const { value: core } = vi.mocked(fork).mock.results.at(-1) as { value: ChildProcess }
    killCore(home)
    // The listener is added before the event loop can report the exit, so the event can't be
    // missed.
    await once(core, 'exit')
  }
  return { port, service, core, follow, ask, answers, kill }
}

/**
 * In this order: the page's echo came through, the port is open but the proxy refuses, and nothing
 * listens on the port.
 */
const [works, held, off] = ['GET / ', 'refused 403', 'ECONNREFUSED']

it('without a page, a core that has ended comes back as it was', async () => {
  const { service, core, follow, answers, kill } = await leftConnection()
  const startedAt = await service('getRunTime')
  await kill()
  await answers(works)
  expect((await core('core.initialized')).result).toBe(true)
  expect(await service('getRunTime')).toBe(startedAt)

  // This page follows the channel but makes no call, like one whose tab is suspended. The core
  // must come back without its help.
  const frozen = follow()
  await kill()
  await vi.advanceTimersByTimeAsync(60_000)
  await answers(works)
  await frozen.leave()

  const close = [{ method: 'config.close' }]
  await service('onPageGone', JSON.stringify(close))
  await follow().leave()
  await answers(held)
  // Leaving with an empty list doesn't undo the close: the core that replaces the killed one
  // refuses requests too.
  await service('onPageGone', '[]')
  await follow().leave()
  await kill()
  await vi.advanceTimersByTimeAsync(60_000)
  await answers(held)
  expect((await core('core.initialized')).result, 'for the next page').toBe(false)
})

it('without a page, what ends or fails again and again is tried once a minute', async () => {
  const { port, service, core, ask, answers, kill } = await leftConnection()
  const cores = () => vi.mocked(fork).mock.calls.length
  await kill()
  await answers(works)
  const before = cores()
  await kill()
  // The killed core has freed the port, so this server can take it before the next attempt, which
  // then fails.
  await using other = createServer((socket) => socket.destroy())
  await once(other.listen(port, '127.0.0.1'), 'listening')
  // Polling moves the clock too, by less than the rest of the minute.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(cores()).toBe(before)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(cores()).toBe(before + 1)
  // The next attempt is due once this one has failed, as the port is taken.
  await expect.poll(() => vi.getTimerCount()).toBe(1)
  other.close()
  const askNextMinute = async () => {
    await vi.advanceTimersByTimeAsync(60_000)
    return await ask()
  }
  await expect.poll(askNextMinute).toBe(works)

  await kill()
  await answers(works)
  await kill()
  expect(await service('init'), 'a page doesn’t wait').toBe('')
  expect((await core('core.initialized')).result, 'and finds the last configuration').toBe(true)
  expect(await service('getRunTime')).toBeGreaterThan(0)
  await service('stop', 1)
  await kill()
  await expect.poll(async () => (await core('core.initialized')).error).toBeDefined()
  await vi.advanceTimersByTimeAsync(60_000)
  // One core came after the minute, one after the next kill, and one for `init`: three. The retry
  // once the port was free thus used the core that was already running, and after `stop` none was
  // started.
  expect(cores(), 'nobody wants a connection').toBe(before + 3)
})

it('leaves the port closed when somebody disconnects while the core comes back', async () => {
  const { service, ask, kill } = await leftConnection()
  const start = vi.mocked(fork).getMockImplementation()
  // Disconnects at the very moment of the restart. The stop isn't awaited, because `fork` has to
  // return the process at once.
  vi.mocked(fork).mockImplementationOnce((...call) => {
    void service('stop', 1)
    return start!(...call)
  })
  await kill()
  // Waits until the core is back.
  await service('init')
  expect(await ask()).toBe(off)
})

it('without a page, a connection outlasts a core that can’t be started at first', async () => {
  const { ask, kill } = await leftConnection()
  vi.mocked(fork).mockImplementationOnce(() => {
    throw new Error('The machine has no memory left')
  })
  await kill()
  await vi.advanceTimersByTimeAsync(60_000)
  // The first answer from an open port must already be the right one. A 403 here would mean that
  // the port opened before the chosen line was set.
  await expect.poll(ask).not.toBe(off)
  expect(await ask()).toBe(works)
})

it('tells of a crash, and brings the core back for the page', async () => {
  const { home, service, core, follow } = openChannels()
  await service('init')
  await core('core.init', { 'home-dir': home, version: '' })
  await service('start', 1)
  const { events } = follow()
  const unanswered = core('listener.start')
  killCore(home)
  expect((await unanswered).error?.code).toBe('transport_disconnected')
  expect(events).toMatchObject([{ method: 'event', argument: { type: 'crash' } }])
  expect(await service('init')).toBe('')
  expect((await core('core.initialized')).result).toBe(true)
})

it('ends a core that hangs, and no other', async () => {
  fakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const { home, service, core, follow } = openChannels()
  await service('init')
  const { events } = follow()
  // The core gets to answer between the steps, so it survives 60 seconds. Moving the clock in one
  // go would make a healthy core look silent.
  for (let seconds = 0; seconds < 60; seconds += 10) {
    vi.advanceTimersByTime(10_000)
    expect((await core('core.initialized')).result).toBe(false)
  }
  // A stopped process neither exits nor closes its channel, so its silence is the one sign that it
  // hangs.
  killCore(home, 'SIGSTOP')
  const unanswered = core('core.initialized')
  vi.advanceTimersByTime(40_000)
  expect((await unanswered).error?.code).toBe('transport_disconnected')
  expect(events).toMatchObject([{ method: 'event', argument: { type: 'crash' } }])
})

it('gives a large answer in a file below the home directory', async () => {
  const { home, service, core } = openChannels()
  await service('init')
  const path = join(home, 'profile.yaml')
  // Makes an answer of roughly 600 kB, which then comes as the name of a file instead of a
  // `result`.
  const rules = Array.from({ length: 20_000 }, (_, number) => `DOMAIN,host-${number}.com,DIRECT`)
  writeFileSync(path, JSON.stringify({ rules }))
  const { file = '', ...rest } = await core('config.read', { path })
  expect(rest).toEqual({ id: 'config.read' })
  expect(file.startsWith(home)).toBe(true)
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({
    id: 'config.read',
    result: { rule: rules },
  })
})

it('answers what is no call, and touches no file outside', async () => {
  const { channels, home, service, core } = openChannels()
  await service('init')
  const broken = String(await channels.call(coreChannel, 'invoke', 'no call'))
  expect(JSON.parse(broken)).toMatchObject({ error: { code: 'internal_error' } })
  // The second path begins with the home directory but leads out of it, so comparing the
  // beginnings of paths wouldn't be enough.
  for (const path of ['/etc/passwd', `${home}/../other`])
    expect((await core('config.read', { path })).error?.code, path).toBe('invalid_call')
})

it('keeps every digit of an id', async () => {
  const { channels, home, service } = openChannels()
  await service('init')
  // Both ids are beyond 2^53. As JavaScript numbers they are equal, since doubles lie 1024 apart
  // there, and the wrong folder would be deleted. The call below is written as text for the same
  // reason.
  const folders = ['4611686018427387904', '4611686018427387905'].map((id) =>
    join(home, 'profiles', 'providers', id),
  )
  for (const folder of folders) mkdirSync(folder, { recursive: true })
  const call = `{"id":"1","method":"profile.clearEffect","arguments":{"profile-id":4611686018427387905}}`
  await channels.call(coreChannel, 'invoke', call)
  expect(folders.map((folder) => existsSync(folder))).toEqual([true, false])
})
