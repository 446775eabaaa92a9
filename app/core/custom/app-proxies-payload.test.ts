/*
 * Checks which proxies keep their dialer in the definitions for the core, and which lose it
 * because following it leads back to the proxy itself.
 */
import { expect, test } from 'vitest'
import { appProxiesPayload } from './app-proxies-payload.ts'
import { CustomProxy } from './custom-proxy.ts'
import { ProxyGroup } from './proxy-group.ts'

test('lets a proxy dial through another one, or a group, unless that leads back to it', () => {
  const names = ['Plain', 'Entry', 'Exit', 'Ring', 'Knot']
  const proxies = names.map((name, index) => ({
    ...CustomProxy.defaults,
    id: BigInt(index),
    definition: new Map([
      ['name', name],
      ['type', 'socks5'],
    ]),
  }))
  const groups = [
    { name: 'Entries', proxies: ['Plain', 'Entry'] },
    { name: 'Rings', proxies: ['Plain', 'Ring'] },
    { name: 'Everything', includeAllProxies: true },
  ].map((group, index) => ({
    ...ProxyGroup.defaults,
    id: BigInt(index),
    type: 'Selector' as const,
    ...group,
  }))
  // The keys are the indexes in the list of names, so 1n is Entry. Exit reaches only Plain and
  // Entry through its group. Ring is a member of Rings, and Everything includes Knot along with
  // all other proxies, so these two lose their dialers.
  const dialers = new Map([
    [1n, 'Plain'],
    [2n, 'Entries'],
    [3n, 'Rings'],
    [4n, 'Everything'],
  ])
  expect(appProxiesPayload(proxies, dialers, groups)).toEqual([
    { name: 'Plain', type: 'socks5' },
    { name: 'Entry', type: 'socks5', 'dialer-proxy': 'Plain' },
    { name: 'Exit', type: 'socks5', 'dialer-proxy': 'Entries' },
    { name: 'Ring', type: 'socks5' },
    { name: 'Knot', type: 'socks5' },
  ])
})
