/*
 * Sends requests through test cores to check that lines leave through the chained SOCKS5 proxy,
 * and that traffic is refused when the chain can't be used. In the first test, three relay cores
 * act as two lines and the exit, and their request events show the path of each connection.
 * Another core runs the built configuration, and a local echo page is the destination.
 */
import { expect, test } from 'vitest'
import type { CoreEvent } from '../../../device/core-protocol.ts'
import { echoPage, fetchThrough, testCore } from '../../../host/core/testing/test-core.ts'
import type { JsonObject } from '../../common/records/json.ts'
import type { Socks5ChainConfig } from '../socks5-chain-config.ts'
import { builtFrom, type Changes } from './testing/state-of.ts'

const relay = { rules: ['MATCH,DIRECT'] }

const exitOf = (port: number, username = 'me'): Socks5ChainConfig => ({
  enabled: true,
  host: '127.0.0.1',
  port,
  username,
  password: 'secret',
})

/** The ports to which the core has connected. */
const reached = (events: readonly CoreEvent[]) =>
  events.flatMap(({ type, data }) =>
    type === 'request' ? [Number(data.metadata.destinationPort)] : [],
  )

test('every line leaves through the exit, whatever chooses it', async () => {
  const page = await echoPage()
  const [tokyo, osaka] = [await testCore(relay), await testCore(relay)]
  // These credentials match those of `exitOf`, so the exit accepts the chained connections.
  const exit = await testCore({ ...relay, authentication: ['me:secret'] })
  const line = (name: string, port: number) => ({ name, type: 'http', server: '127.0.0.1', port })
  const profile = {
    proxies: [line('Tokyo', tokyo.port), { ...line('Osaka', osaka.port), 'dialer-proxy': 'Tokyo' }],
    'proxy-groups': [{ name: 'All', type: 'select', 'include-all': true }],
    rules: ['DOMAIN,localhost,All'],
  }
  const built = builtFrom(profile, { socks5Chain: exitOf(exit.port) })
  const { core, port, setUp } = await testCore()
  await setUp({ ...built, 'mixed-port': port })

  const { proxies } = await core['proxy.list']()
  // The hidden former lines stay out of both groups. In GLOBAL, the groups come before the lines.
  expect(proxies.All?.all).toEqual(['Tokyo', 'Osaka'])
  expect(proxies.GLOBAL?.all).toEqual(['All', 'Tokyo', 'Osaka'])
  const groups = { rule: 'All', global: 'GLOBAL' } as const
  // In rule mode, the rule for localhost leads to All; global mode ignores the rules and uses
  // GLOBAL.
  for (const mode of ['rule', 'global'] as const) {
    await core['config.update']({ mode })
    for (const name of ['Tokyo', 'Osaka']) {
      await core['proxy.select']({ 'group-name': groups[mode], 'proxy-name': name })
      const answer = await fetchThrough({ protocol: 'socks5', port }, `http://localhost:${page}/`)
      expect(answer).toBe('GET / ')
    }
  }
  // Two modes with two lines make four requests, and each reaches the page from the exit.
  expect(reached(exit.events)).toEqual([page, page, page, page])
  expect(reached(osaka.events)).toEqual([exit.port, exit.port])
  // Osaka is dialed through Tokyo. So Tokyo connects to the exit for its own requests, and to
  // Osaka for the others.
  expect(reached(tokyo.events)).toEqual([exit.port, osaka.port, exit.port, osaka.port])
})

const tokyo = { name: 'Tokyo', type: 'http', server: '127.0.0.1', port: 1 }
const withTokyo = { proxies: [tokyo], rules: ['DOMAIN,localhost,PROXY'] }
/**
 * Once the provider is removed, `Home` and DIRECT would still connect directly. The group must
 * lose both, so that it is empty and rejects.
 */
const drawingOnProvider = {
  proxies: [{ name: 'Home', type: 'direct' }],
  'proxy-groups': [{ name: 'Lines', type: 'select', proxies: ['DIRECT'], 'include-all': true }],
  'proxy-providers': { more: { type: 'file', path: 'more' } },
  rules: ['DOMAIN,localhost,Lines'],
}

test.each<[string, JsonObject, Changes]>([
  ['is not allowed', withTokyo, { socks5Chain: exitOf(1), socks5ChainAllowed: false }],
  ['is not valid', withTokyo, { socks5Chain: exitOf(1, '') }],
  ['would miss the lines of a provider', drawingOnProvider, { socks5Chain: exitOf(1) }],
])('nothing leaves another way when the exit %s', async (_, profile, changes) => {
  const page = await echoPage()
  const { port, setUp } = await testCore()
  await setUp({ ...builtFrom(profile, changes), 'mixed-port': port })
  const answer = await fetchThrough({ protocol: 'connect', port }, `http://localhost:${page}/`)
  expect(answer).toBe('refused 403')
})
