/*
 * Checks the chain from a group's type to its selected member and on to the proxy at the end of
 * nested groups. The cases cover saved selections that compete with the core's, and groups whose
 * members are unknown.
 */
import { expect, test } from 'vitest'
import { Group, getCurrentSelectedName, getGroup } from './group.ts'
import { getGroupType } from './group-type.ts'
import { computeRealSelectedProxyState } from './selected-proxy-state.ts'

/**
 * Without `members` the list is empty, which `getCurrentSelectedName` takes as unknown members, so
 * it accepts any saved name.
 */
const group = (name: string, type: string, now: string | null, members: string[] = []) =>
  Group.fromJson({ name, type, now, all: members.map((name) => ({ name, type: 'Vless' })) })

test.each([
  ['what the core computed', group('g', 'URLTest', 'A', ['A', 'B']), 'B', 'A'],
  ['the saved one until the core has computed', group('g', 'Fallback', '', ['A', 'B']), 'B', 'B'],
  ['the saved member', group('g', 'Selector', 'A', ['A', 'B']), 'B', 'B'],
  ["the core's choice when the saved one is gone", group('g', 'select', 'A', ['A']), 'B', 'A'],
  ['the saved one while the members are unknown', group('g', 'Relay', 'A'), 'B', 'B'],
  ['nothing when neither is there', group('g', 'load-balance', null, ['A']), '', ''],
])('shows as selected %s', (_, given, saved, selected) => {
  expect(getCurrentSelectedName(given, saved)).toBe(selected)
})

test("reads a group's type by either name, in any case, and writes the configuration's", () => {
  const written = (type: string) => Group.toJson(group('g', type, null)).type
  expect(['URLTest', 'url-test', 'SELECTOR', 'LoadBalance'].map(written)).toEqual([
    'url-test',
    'url-test',
    'select',
    'load-balance',
  ])
  // `Direct` is a proxy's type but no group's, so reading fails.
  expect(() => written('Direct')).toThrow('type: expected the type of a proxy group')
  // Unlike the reader above, `getGroupType` accepts just the exact report names, so `select` gives
  // undefined.
  expect(['Selector', 'select', 'Vless'].map(getGroupType)).toEqual([
    'Selector',
    undefined,
    undefined,
  ])
})

test('follows selections to the proxy that carries the traffic', () => {
  const groups = [
    Group.fromJson({ name: 'Main', type: 'Selector', now: 'Auto', all: [], testUrl: 'main' }),
    Group.fromJson({ name: 'Auto', type: 'URLTest', now: 'Tokyo', all: [], testUrl: 'auto' }),
    group('Here', 'Selector', 'There'),
    group('There', 'Selector', 'Here'),
    group('Main', 'Selector', 'Auto'),
  ]
  // Two groups are called Main; the index keeps the later one.
  expect(getGroup(groups, 'Main')).toBe(groups.at(-1))
  const resolve = (name: string, selected = new Map<string, string>()) =>
    computeRealSelectedProxyState(name, groups, selected)
  // Main leads to Auto and Auto to Tokyo, which is no group. The test URL therefore stays that of
  // Auto, the last group followed.
  expect(resolve('Main')).toEqual({ proxyName: 'Tokyo', group: true, testUrl: 'auto' })
  expect(resolve('Main', new Map([['Main', 'Osaka']]))).toMatchObject({ proxyName: 'Osaka' })
  // Here leads to There and back; the walk ends at the first name it meets again.
  expect(resolve('Here')).toMatchObject({ proxyName: 'Here' })
})
