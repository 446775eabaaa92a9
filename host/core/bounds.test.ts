/*
 * Runs whole cores on the loopback and reads from the answer to a fetched page whether a
 * connection was let through. One test passes a made-up client address to `admit`, the other
 * changes the connection options and starts the listener again.
 */
import type { Socket } from 'node:net'
import { expect, it, onTestFinished, vi } from 'vitest'
import { Bounds } from './bounds.ts'
import { echoPage, fetchThrough, testCore } from './testing/test-core.ts'

it.for(['DIRECT', 'Line'])(
  'another device doesn’t reach this machine’s loopback by %s',
  async (way) => {
    const page = await echoPage()
    // This second core is the proxy behind `Line`. It forwards everything directly, so a request
    // that the first core let out would reach the page.
    const line = await testCore({ rules: ['MATCH,DIRECT'] })
    const { port } = await testCore({
      proxies: [{ name: 'Line', type: 'http', server: '127.0.0.1', port: line.port }],
      rules: [`MATCH,${way}`],
    })
    const ask = (host: string) => fetchThrough({ way: 'connect', port }, `http://${host}:${page}/`)
    expect(await ask('localhost')).toBe('GET / ')

    // A test sends nothing beyond the loopback, so the core is only told of another address.
    const { admit } = Bounds.prototype as { admit: Bounds['admit'] }
    const guest = { remoteAddress: '::ffff:192.0.2.7', localAddress: '::ffff:192.0.2.1' }
    const spy = vi.spyOn(Bounds.prototype, 'admit').mockImplementation(function (
      this: Bounds,
      destination,
      client,
      resolver,
    ) {
      // Both cores share the prototype, so the port picks out clients of the first one. The relay
      // keeps seeing its real client and can't cause the refusal.
      return admit.call(
        this,
        destination,
        (client as Socket).localPort === port ? guest : client,
        resolver,
      )
    })
    onTestFinished(() => spy.mockRestore())
    const hosts = '127.0.0.1 127.8.8.8 localhost a.localhost 0.0.0.0 [::] [::1] [::ffff:127.0.0.1]'
    for (const host of hosts.split(' ')) expect(await ask(host), host).toBe('refused 403')
  },
)

it.for(['rule', 'global'])(
  'the options of a connection hold from its start, in the mode %s',
  async (mode) => {
    const page = await echoPage()
    const { core, port } = await testCore({
      mode,
      'proxy-groups': [{ name: 'GLOBAL', type: 'select', proxies: ['REJECT'] }],
      rules: ['MATCH,REJECT'],
    })
    const ask = (host: string) => fetchThrough({ way: 'http', port }, `http://${host}:${page}/`)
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
