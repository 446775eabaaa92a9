/*
 * Checks which groups and members `toGroups` keeps, and their order under each sort type.
 */
import { expect, test } from 'vitest'
import { ProxiesData } from '../bridge/method-params.ts'
import { toGroups } from './to-groups.ts'

/**
 * Other is a group but is absent from `all`, so it isn't shown; the member `gone` has no
 * definition and is dropped.
 */
const proxiesData = ProxiesData.fromJson({
  proxies: {
    Lines: { name: 'Lines', type: 'Selector', all: ['b', 'Auto', 'a', 'gone', 'c'], now: 'a' },
    Auto: { name: 'Auto', type: 'URLTest', all: ['b', 'c'], now: 'c', testUrl: 'auto' },
    a: { name: 'a', type: 'Vless' },
    b: { name: 'b', type: 'Vless' },
    c: { name: 'c', type: 'Vless' },
    Other: { name: 'Other', type: 'Selector' },
  },
  all: ['Lines', 'a', 'Auto', 'b', 'c'],
})
const delayMap = new Map([
  [
    'usual',
    new Map([
      ['a', 40],
      ['b', -1],
      ['c', 90],
    ]),
  ],
  [
    'auto',
    new Map([
      ['b', 9],
      ['c', 20],
    ]),
  ],
])

// By delay, Auto counts as its selected c at the URL `auto`, which is 20. It precedes a with 40
// and c with 90 at `usual`, and b comes last because -1 means timed out.
test.each([
  ['none', ['b', 'Auto', 'a', 'c'], ['b', 'c']],
  ['name', ['Auto', 'a', 'b', 'c'], ['b', 'c']],
  // A group sorts by the delay of its selected line at the group's own test URL.
  ['delay', ['Auto', 'a', 'c', 'b'], ['b', 'c']],
] as const)('groups hold the members that there are, sorted by %s', (sortType, lines, auto) => {
  const state = { proxiesData, sortType, delayMap, selectedMap: new Map(), defaultTestUrl: 'usual' }
  const groups = toGroups(state).map(({ name, all }) => [name, all.map((member) => member.name)])
  expect(groups).toEqual([
    ['Lines', lines],
    ['Auto', auto],
  ])
})
