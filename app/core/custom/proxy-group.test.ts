/*
 * Checks how `ProxyGroup.fromJson` fills in and converts a group that is written with
 * configuration keys.
 */
import { expect, test } from 'vitest'
import { ProxyGroup } from './proxy-group.ts'

test('reads a group as a configuration has it, and gives it an id', () => {
  const json = { name: 'Auto', type: 'url-test', 'include-all': true, interval: 300.5 }
  const [first, second] = [ProxyGroup.fromJson(json), ProxyGroup.fromJson(json)]
  expect(first).toEqual({
    ...ProxyGroup.defaults,
    id: first.id,
    name: 'Auto',
    type: 'URLTest',
    interval: 300,
    includeAllProxies: true,
    includeAllProviders: true,
  })
  expect(second.id).toBeGreaterThan(first.id)
  // The name used in code, `URLTest`, is refused as input; a configuration must say `url-test`.
  expect(() => ProxyGroup.fromJson({ ...json, type: 'URLTest' })).toThrow('type: expected one of')
})
