/*
 * Checks how the plan's group, the catalogue and the account together decide the lists of
 * `simpleLinesProvider`. `open` fills a fresh container, reads the provider once and keeps just
 * the fields to compare; the tests differ only in whether the account has expired.
 */
import { expect, onTestFinished, test } from 'vitest'
import { platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import { platformLinesProvider } from '../../account/plan/lines.ts'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { signedInState } from '../../account/testing/signed-in-state.ts'
import { Group } from '../../core/groups/group.ts'
import { groupsProvider } from '../../lines/groups.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import { simpleLinesProvider } from './shown-lines.ts'
import { listedLine } from './testing/listed-line.ts'

/**
 * Berlin and Oslo both carry this `unlock`, but only Berlin is a member of the group below, so
 * only Oslo stays locked. Rome has no `unlock` and appears in neither list.
 */
const capital = { displayName: 'Capital', unlock: { planId: 1n, planName: 'Premium', tag: null } }
const catalog = [listedLine('Berlin', capital), listedLine('Oslo', capital), listedLine('Rome')]

function open(isActive: boolean) {
  const members = {
    DIRECT: 'Direct',
    Auto: 'URLTest',
    Berlin: 'Vless',
    'JP-Tokyo-01-ss': 'Shadowsocks',
    'JP-Osaka-01-ss': 'Shadowsocks',
    'JP-Osaka-02-ss': 'Shadowsocks',
    'DE-Bonn-01-ss': 'Shadowsocks',
  }
  const all = Object.entries(members).map(([name, type]) => ({
    name,
    type,
    now: null,
    providerName: null,
  }))
  const group: Group = { ...Group.defaults, type: 'Selector', name: 'Lines', all }
  // Equal profile ids pass the ownership check of `planGroupProvider`, which leaves the outcome to
  // the account.
  const state = new StateContainer([
    override(groupsProvider, [group, { ...group, type: 'URLTest', name: 'Auto', hidden: true }]),
    override(platformProfileIdProvider, 1n),
    override(currentProfileIdProvider, 1n),
    override(platformAccountProvider, signedInState(isActive ? {} : { expired_at: 1 })),
  ])
  state.notifier(platformLinesProvider).set({ status: 'active', lines: catalog, rank: null })
  onTestFinished(() => state.dispose())
  const { automatic, available, locked } = state.read(simpleLinesProvider)
  return {
    automatic,
    available: available.map(({ label, detail }) => [label, detail]),
    locked: locked.map(({ name }) => name),
  }
}

// Tokyo 01 and Osaka 01 share both label and detail, so three JP lines have two looks and all
// three get full titles. DE is alone under its label and keeps its detail.
test('lists what can be used, so that no two lines look the same, and what another plan gives', () => {
  expect(open(true)).toEqual({
    automatic: 'Auto',
    available: [
      ['Capital', null],
      ['JP · Tokyo · 01', null],
      ['JP · Osaka · 01', null],
      ['JP · Osaka · 02', null],
      ['DE', '01'],
    ],
    locked: ['Oslo'],
  })
})

// With no group there are no usable names, so Berlin joins Oslo in `locked`.
test('without a plan there are only lines to unlock', () => {
  expect(open(false)).toEqual({ automatic: null, available: [], locked: ['Berlin', 'Oslo'] })
})
