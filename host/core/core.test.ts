import { once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { request as httpRequest } from 'node:http'
import { connect, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { buffer, text } from 'node:stream/consumers'
import {
  createServer as createSecureServer,
  getCACertificates,
  setDefaultCACertificates,
} from 'node:tls'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { CertificateAuthority } from '../../service/http/certificate.ts'
import { waitTimeoutMs } from '../../tools/testing/wait-timeout.ts'
import { listen, testServer } from '../testing/test-server.ts'
import {
  echoPage,
  fetchThrough,
  freePort,
  type ProxyProtocol,
  type TestCore,
  testCore,
} from './testing/test-core.ts'
import { Resolver } from './traffic/resolver.ts'

const protocols: ProxyProtocol[] = ['http', 'connect', 'socks5']

/** A connection through the port to a server that echoes everything. */
async function openTunnel(port: number, host = '127.0.0.1') {
  const server = await listen(createServer((socket) => socket.on('error', () => {}).pipe(socket)))
  const client = connect(port, '127.0.0.1').on('error', () => {})
  onTestFinished(() => void client.destroy())
  client.write(`CONNECT ${host}:${server} HTTP/1.1\r\n\r\n`)
  await once(client, 'data')
  return {
    /** Sends the words. Returns the first answer, or "ended" when the connection was closed. */
    say: (words: string) =>
      new Promise<string>((resolve) => {
        client.once('data', (heard) => resolve(String(heard)))
        client.once('close', () => resolve('ended'))
        if (client.closed) resolve('ended')
        client.write(words)
      }),
  }
}

describe('a page through the port', () => {
  it.for(protocols)('comes by every outbound, asked for by %s', async (protocol) => {
    const page = await echoPage()
    const relay = { authentication: ['me:secret'], rules: ['MATCH,DIRECT'] }
    const [one, other] = [await testCore(relay), await testCore(relay)]
    const user = { server: '127.0.0.1', username: 'me', password: 'secret' }
    const proxies = [
      { name: 'by http', type: 'http', port: one.port, ...user },
      { name: 'by socks', type: 'socks5', port: other.port, ...user },
      { name: 'by both', type: 'socks5', port: other.port, ...user, 'dialer-proxy': 'by http' },
    ]
    const members = ['DIRECT', ...proxies.map(({ name }) => name)]
    const { core, port } = await testCore({
      proxies,
      'proxy-groups': [{ name: 'Lines', type: 'select', proxies: members }],
      rules: ['MATCH,Lines'],
    })
    for (const name of members) {
      await core['proxy.select']({ 'group-name': 'Lines', 'proxy-name': name })
      const answer = await fetchThrough({ protocol, port }, `http://localhost:${page}/${protocol}`)
      expect(answer, name).toBe(`GET /${protocol} `)
    }
  })

  it('comes through a proxy that speaks TLS, when its certificate may be trusted', async () => {
    const page = await echoPage()
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const certificate = new CertificateAuthority('Test').issue(['localhost'])
    const encrypted = await listen(
      createSecureServer(certificate, (client) => {
        client.on('error', () => {})
        client.pipe(connect(relay.port, '127.0.0.1')).pipe(client)
      }),
    )
    const line = { server: 'localhost', port: encrypted, tls: true, 'skip-cert-verify': true }
    const { port } = await testCore({
      proxies: [
        { name: 'Trusting', type: 'http', ...line },
        { name: 'Strict', type: 'http', ...line, 'skip-cert-verify': false },
      ],
      rules: ['DOMAIN,localhost,Trusting', 'MATCH,Strict'],
    })
    const ask = (host: string) =>
      fetchThrough({ protocol: 'socks5', port }, `http://${host}:${page}/`)
    expect(await ask('localhost')).toBe('GET / ')
    expect(await ask('127.0.0.1')).toBe('refused 1')
  })

  it.for([
    ['HTTP', (page: string) => `GET http://${page} HTTP/1.1\r\n\r\n`],
    ['a tunnel', (page: string) => `CONNECT ${page} HTTP/1.1\r\n\r\n`],
  ] as const)('comes whole, or is seen to be cut off, by %s', async ([, ask]) => {
    const answers: Socket[] = []
    const server = createServer((socket) => {
      answers.push(socket.on('error', () => {}))
      socket.write(`HTTP/1.1 200 OK\r\n\r\n${'half'.repeat(50_000)}`)
    })
    const page = `127.0.0.1:${await listen(server)}`
    const { core, port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const begin = async () => {
      const client = connect({ port, host: '127.0.0.1', allowHalfOpen: true })
      client.write(ask(page))
      await once(client, 'readable')
      return client
    }
    const slow = await begin()
    slow.end()
    answers.at(-1)?.end('end')
    await expect.poll(core['connection.list']).toEqual({ connections: [] })
    for (const cutOff of [
      () => answers.at(-1)?.resetAndDestroy(),
      core['connection.closeAll'],
      core['listener.stop'],
    ]) {
      const client = await begin()
      await cutOff()
      await expect(text(client)).rejects.toThrow('ECONNRESET')
    }
    expect(await text(slow)).toMatch(/halfend$/)
  })

  it('is seen by its server to be cut off, when that happens to an upload', async () => {
    const server = createServer()
    const page = `127.0.0.1:${await listen(server)}`
    const { core, port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const cutOffs: ((client: Socket) => unknown)[] = [
      (client) => client.resetAndDestroy(),
      core['connection.closeAll'],
      core['listener.stop'],
    ]
    for (const cutOff of cutOffs) {
      const client = connect(port, '127.0.0.1').on('error', () => {})
      client.write(`CONNECT ${page} HTTP/1.1\r\n\r\nhalf`)
      const [upload] = await once(server, 'connection')
      await once(upload, 'readable')
      const heard = expect(text(upload)).rejects.toThrow('ECONNRESET')
      await cutOff(client)
      await heard
    }
  })

  it('is refused by what nothing allows', async () => {
    const page = await echoPage()
    const { port, core, setUp } = await testCore()
    const ask = (protocol: ProxyProtocol) =>
      fetchThrough({ protocol, port }, `http://127.0.0.1:${page}/`)
    const refusals = ['refused 403', 'refused 403', 'refused 2']

    expect(await Promise.all(protocols.map(ask)), 'no configuration').toEqual(refusals)
    await core['config.update']({ mode: 'direct' })
    expect(await Promise.all(protocols.map(ask)), 'no configuration, direct').toEqual(refusals)
    await setUp({ rules: ['DOMAIN,example.com,DIRECT'] })
    expect(await Promise.all(protocols.map(ask)), 'no rule').toEqual(refusals)
    await setUp({ 'proxy-groups': [{ name: 'Empty', type: 'select' }], rules: ['MATCH,Empty'] })
    expect(await Promise.all(protocols.map(ask)), 'a group without members').toEqual(refusals)
    await setUp({ proxies: [{ name: 'Foreign', type: 'vless' }], rules: ['MATCH,Foreign'] })
    const failures = ['refused 502', 'refused 502', 'refused 1']
    expect(await Promise.all(protocols.map(ask)), 'a kind this core can’t speak').toEqual(failures)
    await setUp({ rules: ['MATCH,DIRECT'] })
    const wrong = setUp({ rules: ['MATCH,Nowhere'] })
    await expect(wrong).rejects.toMatchObject({ code: 'config_rejected' })
    expect(await Promise.all(protocols.map(ask)), 'a wrong configuration').toEqual(refusals)
  })

  it('is the one that the rules have judged', async () => {
    const page = await testServer((request, response) => response.end(request.headers.host))
    const { port } = await testCore({
      rules: ['DOMAIN,localhost,DIRECT', 'IP-CIDR,127.0.0.0/8,REJECT,no-resolve', 'MATCH,DIRECT'],
    })
    const options = { port, path: `http://me@localhost:${page}/`, headers: { host: 'other.test' } }
    const [answer] = await once(httpRequest(options).end(), 'response')
    expect(await text(answer)).toBe(`localhost:${page}`)
    // The system's resolver would read the first three as names of this machine.
    for (const host of ['127.1', '.', 'localhost..', 'a.'.repeat(128)])
      expect(await fetchThrough({ protocol: 'http', port }, `http://${host}:${page}/`)).toBe(
        'refused 403',
      )
  })

  it.for([
    ['configuration', ({ setUp }: TestCore) => setUp({ rules: ['MATCH,REJECT'] })],
    ['mode', ({ core }: TestCore) => core['config.update']({ mode: 'global' })],
  ] as const)('follows a %s that arrives while its name is looked up', async ([, change]) => {
    const found = Promise.withResolvers<string[]>()
    const lookUp = vi.spyOn(Resolver.prototype, 'lookUp').mockReturnValueOnce(found.promise)
    onTestFinished(() => lookUp.mockRestore())
    const core = await testCore({
      'proxy-groups': [{ name: 'GLOBAL', type: 'select', proxies: ['REJECT'] }],
      rules: ['IP-CIDR,192.0.2.0/24,REJECT', 'MATCH,DIRECT'],
    })
    const page = `http://localhost:${await echoPage()}/`
    const answer = fetchThrough({ protocol: 'http', port: core.port }, page)
    await expect.poll(() => lookUp).toHaveBeenCalled()
    await change(core)
    found.resolve(['127.0.0.1'])
    expect(await answer).toBe('refused 403')
  })

  it('doesn’t leave directly only because no name server answers', async () => {
    const lookUp = vi.spyOn(Resolver.prototype, 'lookUp')
    onTestFinished(() => lookUp.mockRestore())
    const page = `http://localhost:${await echoPage()}/`
    const askWith = async (rule: string) => {
      const { port } = await testCore({ rules: [rule, 'MATCH,DIRECT'] })
      lookUp.mockRejectedValueOnce(new Error('Silent'))
      return await fetchThrough({ protocol: 'http', port }, page)
    }
    expect(await askWith('GEOIP,LAN,DIRECT')).toBe('GET / ')
    expect(await askWith('IP-CIDR,192.0.2.0/24,REJECT')).toBe('refused 403')
  })

  it('needs the password once there is one', async () => {
    const page = await echoPage()
    const { port } = await testCore({ authentication: ['me:secret'], rules: ['MATCH,DIRECT'] })
    const ask = (protocol: ProxyProtocol, user?: string) =>
      fetchThrough({ protocol, port, user }, `http://127.0.0.1:${page}/`)
    expect(await Promise.all(protocols.map((protocol) => ask(protocol, 'me:secret')))).toEqual(
      Array(3).fill('GET / '),
    )
    expect(await Promise.all(protocols.map((protocol) => ask(protocol, 'me:wrong')))).toEqual([
      'refused 407',
      'refused 407',
      'refused user',
    ])
    expect(await Promise.all(protocols.map((protocol) => ask(protocol)))).toEqual([
      'refused 407',
      'refused 407',
      'refused method',
    ])
    const client = connect(port, '127.0.0.1')
    client.write('\x05\x01\x02\x01\x02me\x05wrong\x05\x01\0\x01\x7f\0\0\x01')
    client.write(Buffer.of(page >> 8, page & 255))
    client.write('GET / HTTP/1.0\r\n\r\n')
    expect(await buffer(client), 'who goes on after a wrong one').toEqual(Buffer.of(5, 2, 1, 1))
  })
})

describe('the port', () => {
  it('is open exactly between start and stop', async () => {
    const page = await echoPage()
    const { core, port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const ask = () => fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`)
    expect(await ask()).toBe('GET / ')
    const tunnel = await openTunnel(port)
    const stopped = core['listener.stop']()
    expect(await tunnel.say('still there')).toBe('ended')
    await stopped
    await expect(ask()).rejects.toThrow('ECONNREFUSED')
    await core['listener.start']()
    expect(await ask()).toBe('GET / ')
  })

  it('is open to other devices only while the settings want it', async () => {
    const { core, port } = await testCore()
    // Like the machine's address in a network, this loopback address reaches only ports that listen on all addresses.
    const isOpen = async () => {
      const client = connect(port, '127.0.0.2')
      const opened = await once(client, 'connect').catch(() => false)
      client.destroy()
      return opened !== false
    }
    expect(await isOpen()).toBe(false)
    await core['config.update']({ 'allow-lan': true })
    expect(await isOpen()).toBe(true)
    await core['config.update']({ 'allow-lan': false })
    expect(await isOpen()).toBe(false)
  })

  it('says where to go on once the configuration is closed', async () => {
    const { core, port } = await testCore({ rules: ['MATCH,DIRECT'] })
    await core['config.close']()
    const path = 'http://shop.test/'
    const [answer] = await once(httpRequest({ port, path }).end(), 'response')
    expect([answer.statusCode, await text(answer)]).toEqual([403, 'Open Torvane to go on'])
  })

  it('stays open for this machine where another program keeps other devices out', async () => {
    const page = await echoPage()
    const { core, port, events, setUp } = await testCore({ rules: ['MATCH,DIRECT'] })
    await using other = createServer()
    await once(other.listen(port, '127.0.0.2'), 'listening')
    const ways: [string, () => unknown][] = [
      ['update', () => core['config.update']({ 'allow-lan': true, mode: 'direct' })],
      ['setup', () => setUp({ 'allow-lan': true, rules: ['MATCH,DIRECT'] })],
      [
        'start',
        async () => {
          await core['listener.stop']()
          await core['config.update']({ 'allow-lan': true })
          await core['listener.start']()
        },
      ],
    ]
    for (const [way, share] of ways) {
      events.length = 0
      await share()
      expect(events, way).toContainEqual({ type: 'lanRefused', data: port })
      const answer = await fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`)
      expect(answer, way).toBe('GET / ')
    }
  })

  it('lets a connection live on past the time to ask for it', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const { port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const tunnel = await openTunnel(port)
    vi.advanceTimersByTime(60_000)
    expect(await tunnel.say('still there')).toBe('still there')
  })

  it('moves with the settings, and stays when the new place is taken', async () => {
    const page = await echoPage()
    const { core, home, port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const ask = (at: number) =>
      fetchThrough({ protocol: 'http', port: at }, `http://127.0.0.1:${page}/`)
    const taken = core['config.update']({ 'mixed-port': await listen(createServer()) })
    await expect(taken).rejects.toMatchObject({ code: 'port_unavailable' })
    expect(await ask(port)).toBe('GET / ')
    const next = await freePort()
    await core['config.update']({ 'mixed-port': next })
    expect(await ask(next)).toBe('GET / ')
    await expect(ask(port)).rejects.toThrow('ECONNREFUSED')
    // The app writes an empty file when it can't build a configuration.
    writeFileSync(join(home, 'config.yaml'), '')
    await core['config.setup']({})
    expect(await ask(next)).toBe('refused 403')
  })

  it('goes on beside garbage, silent clients and ones that vanish', async () => {
    const page = await echoPage()
    const { core, port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const garbage = [
      '\x05',
      '\x05\xff',
      '\x05\x01\x00\x05\x01\x00\x07',
      '\x04\x01',
      'GET',
      '\0'.repeat(99),
    ]
    const requests = [
      'CONNECT nowhere HTTP/1.1\r\n\r\n',
      `GET /${'x'.repeat(99_999)} HTTP/1.1\r\n\r\n`,
    ]
    const begun = `CONNECT 127.0.0.1:${page} HTTP/1.1\r\n\r\nPOST / HTTP/1.1\r\n`
    const clients = ['', ...garbage, ...requests, begun].map((start) => {
      const client = connect(port, '127.0.0.1').on('error', () => {})
      client.write(Buffer.from(start, 'latin1'))
      return client
    })
    const listed = async (length: number) =>
      expect((await core['connection.list']()).connections).toHaveLength(length)
    await vi.waitFor(() => listed(1), waitTimeoutMs)
    expect(await fetchThrough({ protocol: 'socks5', port }, `http://127.0.0.1:${page}/`)).toBe(
      'GET / ',
    )
    for (const client of clients) client.resetAndDestroy()
    await vi.waitFor(() => listed(0), waitTimeoutMs)
  })

  it('keeps nothing of clients that it turned away', async () => {
    const { port } = await testCore()
    const countSockets = () =>
      process.getActiveResourcesInfo().filter((kind) => kind === 'TCPSocketWrap').length
    const before = countSockets()
    const asked = [
      'CONNECT a.test:1 HTTP/1.1\r\n\r\n',
      '\x05\x01\x02',
      '\x05\x01\0\x05\x01\0\x03\x06a.test\0\x01',
    ]
    for (const start of asked) {
      const client = connect(port, '127.0.0.1')
      client.write(`${start} and more`)
      await once(client, 'data')
      client.destroy()
    }
    await vi.waitFor(() => expect(countSockets()).toBeLessThanOrEqual(before), waitTimeoutMs)
  })
})

describe('traffic', () => {
  it('is counted, apart for what leaves through a proxy', async () => {
    const length = 3_000_000
    const server = await listen(createServer((socket) => socket.end(Buffer.alloc(length))))
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const { core, port } = await testCore({
      proxies: [{ name: 'Line', type: 'socks5', server: '127.0.0.1', port: relay.port }],
      rules: ['DOMAIN,localhost,Line', 'MATCH,DIRECT'],
    })
    const load = async (host: string) => {
      const client = connect(port, '127.0.0.1')
      client.write(`CONNECT ${host}:${server} HTTP/1.1\r\n\r\n`)
      const answer = await buffer(client)
      expect(answer.length - answer.indexOf('\r\n\r\n') - 4).toBe(length)
    }
    const total = async (onlyProxied: boolean) =>
      (await core['traffic.total']({ 'only-proxy': onlyProxied })).down
    await Promise.all([load('localhost'), load('127.0.0.1')])
    expect(await total(false)).toBe(2 * length)
    expect(await total(true)).toBe(length)
    await core['traffic.reset']()
    await load('127.0.0.1')
    expect([await total(false), await total(true)]).toEqual([length, 0])
  })

  it('ends with closeAll, and goes on after reset', async () => {
    const { core, port } = await testCore({ rules: ['MATCH,DIRECT'] })
    const tunnel = await openTunnel(port)
    await core['connection.reset']()
    expect(await tunnel.say('still there')).toBe('still there')
    await core['connection.closeAll']()
    expect(await tunnel.say('still there')).toBe('ended')
  })

  it.for([
    ['an update', ({ core }: TestCore) => core['config.update']({ mode: 'global' })],
    ['a setup', ({ setUp }: TestCore) => setUp({ mode: 'global', rules: ['MATCH,DIRECT'] })],
  ] as const)('that a rule sends directly ends when %s changes the mode', async ([, change]) => {
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const app = await testCore({
      proxies: [{ name: 'Line', type: 'socks5', server: '127.0.0.1', port: relay.port }],
      rules: ['DOMAIN,line.localhost,Line', 'MATCH,DIRECT'],
    })
    // Any other address bypasses the rules, in each mode.
    await app.core['vpn.prepare']({ ipv6: true, routeAddress: ['192.0.2.0/24'] })
    await app.core['listener.start']()
    const hosts = ['site.localhost', 'line.localhost', '127.0.0.1']
    const tunnels = await Promise.all(hosts.map((host) => openTunnel(app.port, host)))
    const answers = () => Promise.all(tunnels.map(({ say }) => say('still there')))
    await app.core['config.update']({ mode: 'rule' })
    expect(await answers()).toEqual(['still there', 'still there', 'still there'])
    await change(app)
    expect(await answers()).toEqual(['ended', 'still there', 'still there'])
  })

  it('stops in a circle of proxies, and the app is told', async () => {
    const page = await echoPage()
    const { port, events, setUp } = await testCore()
    const circle = (name: string, next: string) => ({
      name,
      type: 'socks5',
      server: '127.0.0.1',
      port: 1,
      'dialer-proxy': next,
    })
    const ask = () => fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`)
    await setUp({ proxies: [circle('A', 'B'), circle('B', 'A')], rules: ['MATCH,A'] })
    expect(await ask()).toBe('refused 403')
    expect(events).toContainEqual({ type: 'dialerLoop', data: ['A', 'B', 'A'] })
    // A proxy whose address is the core's own port.
    await setUp({ proxies: [{ ...circle('Self', ''), port }], rules: ['MATCH,Self'] })
    expect(await ask()).toBe('refused 502')
    expect(events).toContainEqual({ type: 'dialerLoop', data: ['Self', 'Self'] })
  })
})

describe('a group', () => {
  it('takes the fastest, or the first that answers, by its own tests', async () => {
    const page = await echoPage()
    const slow = createServer((socket) => setTimeout(() => socket.destroy(), 50))
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const line = (name: string, port: number) => ({ name, type: 'http', server: '127.0.0.1', port })
    const members = { proxies: ['Dead', 'Alive'], url: `http://127.0.0.1:${page}/` }
    const { core, events } = await testCore({
      proxies: [line('Dead', await listen(slow)), line('Alive', relay.port)],
      'proxy-groups': [
        { name: 'Fast', type: 'url-test', ...members },
        { name: 'Safe', type: 'fallback', ...members },
        { name: 'Chosen', type: 'select', ...members },
      ],
    })
    const now = async () => {
      const { proxies } = await core['proxy.list']()
      return ['Fast', 'Safe', 'Chosen', 'GLOBAL'].map((name) => proxies[name]?.now)
    }
    expect(await now()).toEqual(['Dead', 'Dead', 'Dead', 'Fast'])
    await vi.waitFor(
      () => expect(events.filter(({ type }) => type === 'delay')).toHaveLength(2),
      waitTimeoutMs,
    )
    expect(await now()).toEqual(['Alive', 'Alive', 'Dead', 'Fast'])
    // The preferred member of a group is used only while it answers.
    for (const group of ['Fast', 'Safe'])
      await core['proxy.select']({ 'group-name': group, 'proxy-name': 'Dead' })
    expect(await now()).toEqual(['Alive', 'Alive', 'Dead', 'Fast'])
  })

  it('keeps its choice while no line answers, and under another configuration of the same lines', async () => {
    let isOnline = true
    const url = `http://127.0.0.1:${await echoPage()}/`
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const lineThatWaits = async (name: string, delay: number) => {
      const server = createServer((client) => {
        if (!isOnline) return client.destroy()
        const onward = connect(relay.port, '127.0.0.1').on('error', () => client.destroy())
        client.on('error', () => onward.destroy())
        setTimeout(() => client.pipe(onward).pipe(client), delay)
      })
      return { name, type: 'http', server: '127.0.0.1', port: await listen(server) }
    }
    const proxies = [
      { name: 'Dead', type: 'http', server: '127.0.0.1', port: await freePort() },
      await lineThatWaits('Slow', 200),
      await lineThatWaits('Fast', 0),
    ]
    const names = proxies.map(({ name }) => name)
    const groups = [{ name: 'Automatic', type: 'url-test', proxies: names, url }]
    const { core, setUp } = await testCore({ proxies, 'proxy-groups': groups })
    const now = async () => (await core['proxy.list']()).proxies.Automatic?.now
    const test = async () => {
      const asked = { 'test-url': url, timeout: waitTimeoutMs }
      const tests = names.map(async (name) =>
        core['proxy.testDelay']({ 'proxy-name': name, ...asked }),
      )
      return (await Promise.all(tests)).map(({ value }) => value > 0)
    }
    expect(await test()).toEqual([false, true, true])
    await expect.poll(now).toBe('Fast')
    isOnline = false
    expect(await test()).toEqual([false, false, false])
    expect(await now()).toBe('Fast')

    const [dead, slow, fast] = proxies
    await core['config.close']()
    await setUp({ proxies, 'proxy-groups': groups, rules: ['MATCH,Automatic'] })
    expect(await now()).toBe('Fast')
    await setUp({ proxies: [dead, slow, { ...fast, username: 'me' }], 'proxy-groups': groups })
    expect(await now(), 'as that is another line').toBe('Slow')
  })

  it('drops the tests of lines that have gone before their turn', async () => {
    const asked: Socket[] = []
    const port = await listen(createServer((socket) => asked.push(socket)))
    const names = Array.from({ length: 40 }, (_, index) => `Line ${index}`)
    const { setUp, events } = await testCore({
      proxies: names.map((name) => ({ name, type: 'http', server: '127.0.0.1', port })),
      'proxy-groups': [{ name: 'Fast', type: 'url-test', proxies: names, url: 'http://a.test/' }],
    })
    await expect.poll(() => asked).not.toEqual([])
    await setUp({})
    for (const socket of asked) socket.destroy()
    // An uncaught error would end the core, and here the test run.
    await expect.poll(() => events.some(({ type }) => type === 'delay')).toBe(true)
  })

  it('lets a person choose or prefer its members, unless it uses them all', async () => {
    const { core } = await testCore({
      'proxy-groups': [
        { name: 'Chosen', type: 'select', proxies: ['REJECT', 'DIRECT'] },
        { name: 'Fast', type: 'url-test', proxies: ['REJECT', 'DIRECT'] },
        { name: 'Spread', type: 'load-balance', proxies: ['REJECT', 'DIRECT'] },
      ],
    })
    const select = (group: string, name: string) =>
      core['proxy.select']({ 'group-name': group, 'proxy-name': name })
    expect(await select('Chosen', 'DIRECT')).toEqual({ message: '', changed: true })
    expect(await select('Chosen', 'DIRECT')).toEqual({ message: '', changed: false })
    expect(await select('Fast', 'DIRECT')).toEqual({ message: '', changed: true })
    expect(await select('Fast', '')).toEqual({ message: '', changed: true })
    for (const [group, name] of [
      ['Chosen', 'Fast'],
      ['Chosen', ''],
      ['Fast', 'Chosen'],
      ['Spread', 'DIRECT'],
      ['None', 'DIRECT'],
    ] as const)
      expect(await select(group, name)).toEqual({
        message: expect.stringMatching('.'),
        changed: false,
      })
  })
})

it.for([
  ['127.0.0.1', true],
  ['localhost', false],
] as const)(
  'a certificate for %s stands for an address behind a proxy: %s',
  async ([name, stands]) => {
    const authority = new CertificateAuthority('Test')
    const usual = getCACertificates()
    setDefaultCACertificates([authority.root])
    onTestFinished(() => setDefaultCACertificates(usual))
    const page = await testServer((_, response) => response.end(), authority.issue([name]))
    const relay = await testCore({ rules: ['MATCH,DIRECT'] })
    const { core } = await testCore({
      proxies: [{ name: 'Line', type: 'http', server: 'localhost', port: relay.port }],
    })
    const asked = {
      'proxy-name': 'Line',
      'test-url': `https://127.0.0.1:${page}/`,
      timeout: waitTimeoutMs,
    }
    expect((await core['proxy.testDelay'](asked)).value > 0).toBe(stands)
  },
)

it('tests how long a line takes to answer', async () => {
  const page = await echoPage()
  const certificate = new CertificateAuthority('Test').issue(['127.0.0.1'])
  const encrypted = await testServer((_, response) => void response.end(), certificate)
  const silent = await listen(createServer(() => {}))
  const { core } = await testCore({ rules: ['MATCH,DIRECT'], 'unified-delay': true })
  const test = async (port: number, { name = 'DIRECT', scheme = 'http', timeout = 9000 } = {}) => {
    const url = `${scheme}://127.0.0.1:${port}/`
    return (await core['proxy.testDelay']({ 'proxy-name': name, 'test-url': url, timeout })).value
  }
  expect(await test(encrypted, { scheme: 'https' })).toBe(-2)
  await core['config.update']({ options: { 'skip-cert-verify': true } })
  expect(await test(encrypted, { scheme: 'https' })).toBeGreaterThan(0)
  expect(await test(page)).toBeGreaterThan(0)
  expect(await test(silent, { timeout: 50 })).toBe(-1)
  expect(await test(await freePort())).toBe(-2)
  expect(await test(page, { name: 'REJECT' })).toBe(-2)

  const hungUp = Promise.withResolvers<string>()
  const switching = createServer((socket) => {
    socket.once('data', () =>
      socket.write('HTTP/1.1 101 Other\r\nConnection: upgrade\r\nUpgrade: other\r\n\r\n'),
    )
    socket.once('close', () => hungUp.resolve('hung up without a result'))
  })
  const result = test(await listen(switching))
  expect(await Promise.race([result, hungUp.promise])).toBe(-2)
})

it('tells of its log only while that is wanted', async () => {
  const { core, port, events } = await testCore({ rules: ['MATCH,REJECT'] })
  await fetchThrough({ protocol: 'connect', port }, 'http://told.test:443/')
  await core['log.stop']()
  await fetchThrough({ protocol: 'connect', port }, 'http://untold.test:443/')
  expect(events.filter(({ type }) => type === 'log')).toMatchObject([
    { data: { Payload: expect.stringMatching(/^told\.test/) } },
  ])
})
