/*
 * Checks how delays and pending tests are looked up by proxy name and test URL. Both lookups first
 * resolve the name through the selected groups to a line and a URL, so a group shows what is
 * stored for the line behind it. The tests share one container and its fixed groups.
 */
import { afterAll, expect, test } from 'vitest'
import { Group } from '../../core/groups/group.ts'
import { selectedMapProvider } from '../../profiles/current-profile.ts'
import { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { groupsProvider, selectedProxyNameProvider } from '../groups.ts'
import { delayTargetProvider, delayTestKey } from './delay-target.ts'
import { delayDataSourceProvider, delayProvider } from './delays.ts'
import { delayTestPhaseProvider, pendingDelayTestsProvider } from './pending-delay-tests.ts'

const usual = 'https://usual.example'
const own = 'https://own.example'
/**
 * Main leads to Auto, since the person's choice wins over `now`, and Auto leads to Tokyo with its
 * own URL. The spaces around the usual URL must be trimmed, or no stored delay would match.
 */
const state = new StateContainer([
  override(patchClashConfigProvider, { ...PatchClashConfig.defaults, testUrl: ` ${usual} ` }),
  override(selectedMapProvider, new Map([['Main', 'Auto']])),
  override(groupsProvider, [
    { ...Group.defaults, name: 'Main', type: 'Selector', now: 'Osaka' },
    { ...Group.defaults, name: 'Auto', type: 'URLTest', now: 'Tokyo', testUrl: own },
    { ...Group.defaults, name: 'Home', type: 'Selector', now: 'DIRECT' },
  ]),
])
afterAll(() => state.dispose())

test('knows the delay of a group by the line behind it and the address of its last group', () => {
  const delays = state.notifier(delayDataSourceProvider)
  delays.setDelays([
    { url: own, name: 'Tokyo', value: 50 },
    { url: usual, name: 'Tokyo', value: 70 },
    { url: usual, name: 'Osaka', value: -1 },
  ])
  // Replaces 70 with 60 for Tokyo at the usual URL only; Osaka's -1 and the 50 at the other URL
  // stay.
  delays.setDelays([{ url: usual, name: 'Tokyo', value: 60 }])
  const delay = (name: string, url: string | null = null) => state.read(delayProvider(name, url))
  expect([delay('Main'), delay('Auto', usual), delay('Tokyo'), delay('Tokyo', own)]).toEqual([
    50, 50, 60, 50,
  ])
  // A blank URL counts as none, so Osaka is found at the usual one.
  expect([delay('Osaka', ' '), delay('Kyoto')]).toEqual([-1, null])

  const selected = ['Main', 'Auto', 'Home', 'None'].map((name) =>
    state.read(selectedProxyNameProvider(name)),
  )
  expect(selected).toEqual(['Auto', 'Tokyo', null, null])
})

test('shows a test as queued and running until the last run that holds it has ended', () => {
  const pending = state.notifier(pendingDelayTestsProvider)
  const phases = () =>
    ['Main', 'Osaka'].map((name) => state.read(delayTestPhaseProvider(name, null)))
  const [tokyo, osaka] = ['Main', 'Osaka'].map((name) =>
    delayTestKey(state.read(delayTargetProvider)(name, null)),
  ) as [string, string]

  // A key that was never acquired is ignored when it starts.
  pending.apply({ acquired: [tokyo, osaka], started: [tokyo, 'unknown'] })
  expect(phases()).toEqual(['running', 'queued'])
  pending.apply({ acquired: [tokyo] })
  // Two runs hold Tokyo, so finishing one lowers its count from 2 to 1 and it is queued again.
  pending.apply({ finished: [tokyo], released: [osaka] })
  expect(phases()).toEqual(['queued', null])
  pending.clear()
  // A test that finishes after clearing must not leave a count below 0 or bring its key back.
  pending.apply({ finished: [tokyo] })
  expect([...state.read(pendingDelayTestsProvider)]).toEqual([])
})
