/*
 * Checks what a client may reach through the core, depending on whether it runs on this machine or
 * on another device. Some tests start cores and send requests through them, others call the checks
 * directly. After `playGuests`, clients of that port count as other devices, so the order matters:
 * a request that was answered before the call is refused after it.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { echoPage, fetchThrough, playGuests, testCore } from '../testing/test-core.ts'
import { Bounds } from './bounds.ts'
import { Refusal } from './destination.ts'
import { Resolver } from './resolver.ts'
import { isOnThisMachine } from './this-machine.ts'

vi.mock('node:os', async (original) => ({
  ...(await original()),
  networkInterfaces: () => ({
    home: [
      { address: '192.0.2.1', cidr: '192.0.2.1/24' },
      { address: '192.0.2.2', cidr: '192.0.2.2/24' },
      { address: '2001:db8:1::1', cidr: '2001:db8:1::1/64' },
    ],
  }),
}))

it.for(['DIRECT', 'Line'])(
  'another device doesn’t reach this machine’s loopback by %s',
  async (way) => {
    const page = await echoPage()
    // This proxy would connect to whatever it is asked for, so a refusal has to come from the core
    // in front of it.
    const line = await testCore({ rules: ['MATCH,DIRECT'] })
    const { port } = await testCore({
      proxies: [{ name: 'Line', type: 'http', server: '127.0.0.1', port: line.port }],
      rules: [`MATCH,${way}`],
    })
    const ask = (host: string) =>
      fetchThrough({ protocol: 'connect', port }, `http://${host}:${page}/`)
    expect(await ask('localhost')).toBe('GET / ')

    playGuests(port)
    const hosts = '127.0.0.1 127.8.8.8 localhost a.localhost 0.0.0.0 [::] [::1] [::ffff:127.0.0.1]'
    for (const host of hosts.split(' ')) expect(await ask(host), host).toBe('refused 403')

    const lookUp = vi.spyOn(Resolver.prototype, 'lookUp').mockResolvedValue(['127.0.0.1'])
    onTestFinished(() => lookUp.mockRestore())
    expect(await ask('inner.test')).toBe('refused 403')
  },
)

it.for([
  ['::ffff:192.0.2.7', 'refused 403'],
  ['2001:db8:1::7', 'refused 403'],
  ['::ffff:203.0.113.7', 'hung up on'],
  ['2001:db8:2::7', 'hung up on'],
])('a device at %s, which asks for this machine, is %s', async ([address, answer]) => {
  const { port } = await testCore({ 'allow-lan': true, rules: ['MATCH,DIRECT'] })
  playGuests(port, address)
  const asked = fetchThrough({ protocol: 'http', port }, 'http://localhost/')
  expect(await asked.catch(() => 'hung up on')).toBe(answer)
})

it('a line on this machine is told the address that was checked, not the name of a guest', async () => {
  const line = await testCore({ rules: ['MATCH,REJECT'] })
  const { port } = await testCore({
    proxies: [{ name: 'Line', type: 'socks5', server: '127.0.0.1', port: line.port }],
    rules: ['MATCH,Line'],
  })
  playGuests(port)
  const lookUp = vi.spyOn(Resolver.prototype, 'lookUp').mockResolvedValue(['::1', '192.0.2.9'])
  onTestFinished(() => lookUp.mockRestore())
  await fetchThrough({ protocol: 'connect', port }, 'http://fickle.test:81/')
  expect(JSON.stringify(line.events)).toContain('192.0.2.9:81 through REJECT')
})

it('another device doesn’t come back to the core’s port as one of this machine', () => {
  const guest = { remoteAddress: '192.0.2.7', localAddress: '192.0.2.1', localPort: 7890 }
  const admit = (host: string, port: number) => () => new Bounds().admit({ host, port }, guest)
  expect(admit('192.0.2.1', 7890)).toThrow(Refusal)
  expect(admit('192.0.2.1', 80)).not.toThrow()
  expect(admit('192.0.2.3', 7890)).not.toThrow()
})

it('a second address of this machine is its own, though it is reached from the first', () => {
  const isOwn = (remoteAddress: string) =>
    isOnThisMachine({ remoteAddress, localAddress: '192.0.2.1' })
  expect(['192.0.2.2', '192.0.2.3'].map(isOwn)).toEqual([true, false])
})

it.for(['rule', 'global'])(
  'the options of a connection hold from its start, in the mode %s',
  async (mode) => {
    const page = await echoPage()
    const { core, port } = await testCore({
      mode,
      'proxy-groups': [{ name: 'GLOBAL', type: 'select', proxies: ['REJECT'] }],
      rules: ['MATCH,REJECT'],
    })
    const ask = (host: string) =>
      fetchThrough({ protocol: 'http', port }, `http://${host}:${page}/`)
    await core['vpn.prepare']({ ipv6: false, routeAddress: ['128.0.0.0/1'] })
    expect(await ask('127.0.0.1'), 'before it is started again').toBe('refused 403')
    await core['listener.start']()
    expect(await ask('127.0.0.1')).toBe('GET / ')
    expect(await ask('[::1]')).toBe('refused 403')

    await core['vpn.prepare']({ ipv6: true, routeAddress: ['128.0.0.0/1'] })
    await core['listener.start']()
    expect(await ask('[::1]'), 'dialled, though nobody listens there').toBe('refused 502')
  },
)
