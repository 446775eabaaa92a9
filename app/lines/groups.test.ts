/*
 * Checks which groups are offered in each mode, which of them becomes the main one, and that the
 * search for a usable line ends when groups contain each other.
 */
import { expect, test } from 'vitest'
import { Group } from '../core/groups/group.ts'
import type { GroupType } from '../core/groups/group-type.ts'
import { simpleGroupsForMode, simpleMainGroup } from './groups.ts'
import { platformProxyUsable } from './proxy-usable.ts'

const group = (name: string, type: GroupType, members: string[], hidden = false): Group => ({
  ...Group.defaults,
  name,
  type,
  hidden,
  all: members.map((member) => ({
    name: member,
    type: builtInTypes.get(member) ?? 'Vless',
    now: null,
    providerName: null,
  })),
})

/**
 * Members not listed here get the type Vless, even those that are groups, such as Loop.
 */
const builtInTypes = new Map([
  ['DIRECT', 'Direct'],
  ['Home', 'Direct'],
  ['Blocked', 'Reject-Drop'],
])

/**
 * Nowhere and Loop reach only built-in proxies and each other, so neither leads to a line. Main
 * does, through Auto to Tokyo.
 */
const groups = [
  group('GLOBAL', 'Selector', ['Auto', 'Tokyo'], true),
  group('Nowhere', 'Selector', ['DIRECT', 'Home', 'Blocked', 'Loop']),
  group('Loop', 'Selector', ['Nowhere', 'Loop']),
  group('Auto', 'URLTest', ['Tokyo']),
  group('Main', 'Selector', ['Nowhere', 'Loop', 'Auto']),
]
const names = (list: readonly Group[]) => list.map(({ name }) => name)

test('shows the groups that lead to a line in each mode, and chooses in the first that lets a person choose', () => {
  expect(names(simpleGroupsForMode(groups, 'rule'))).toEqual(['Auto', 'Main'])
  expect(names(simpleGroupsForMode(groups, 'global'))).toEqual(['GLOBAL'])
  expect(simpleGroupsForMode(groups, 'direct')).toEqual([])
  expect(simpleMainGroup(simpleGroupsForMode(groups, 'rule'))?.name).toBe('Main')
  // Without a Selector, the first group is taken.
  expect(simpleMainGroup(groups.slice(3, 4))?.name).toBe('Auto')
})

test('finds no line among many groups that only lead to each other', () => {
  const all = Array.from({ length: 100 }, (_, index) => `${index}`)
  // Each group contains all 100, itself included, so trying every path separately would
  // practically never end.
  const tangle = all.map((name) => group(name, 'Selector', all))
  expect(platformProxyUsable(tangle[0]!, tangle)).toBe(false)
})
