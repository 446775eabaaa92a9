/*
 * Checks how a change of mode carries the selected line into the new mode's main group, and when
 * it is refused. Each test gets a fresh container with a connected core and a profile that has
 * chosen "Osaka". The groups are set by hand and `changeProxy` is replaced by a spy where the
 * change gets that far, so no real core is involved.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Group } from '../core/groups/group.ts'
import { groupOf } from '../core/groups/testing/group-of.ts'
import { type Dialogs, dialogsProvider } from '../elements/messages/dialogs.ts'
import { groupsProvider } from '../lines/groups.ts'
import { proxiesActionProvider } from '../lines/proxies-action.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { normalProfile } from '../profiles/profile.ts'
import type { Mode } from '../settings/patch-clash-config.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { modeActionProvider } from './mode-action.ts'

/**
 * The first member is the group's current one. "Lines" is therefore on "Tokyo" while the profile
 * has chosen "Osaka", so a test that expects "Osaka" shows that the profile's choice counts.
 */
const group = (name: string, members: string[], type: Group['type'] = 'Selector') =>
  groupOf(name, members, { type, now: members[0] ?? null })
const lines = group('Lines', ['Tokyo', 'Osaka'])
const profile = { ...normalProfile({}), selectedMap: new Map([['Lines', 'Osaka']]) }

let state: StateContainer
const showBanner = vi.fn<Dialogs['showBanner']>()
beforeEach(() => {
  showBanner.mockClear()
  state = new StateContainer([
    override(dialogsProvider, { showBanner } as Partial<Dialogs> as Dialogs),
    override(currentProfileProvider, profile),
    override(coreStatusProvider, 'connected'),
  ])
  // A successful change also stores the current group's name, which these tests leave out.
  vi.spyOn(state.notifier(proxiesActionProvider), 'updateCurrentGroupName').mockReturnValue()
})
afterEach(() => state.dispose())

const mode = () => state.read(patchClashConfigProvider).mode
const changeMode = (mode: Mode) => state.notifier(modeActionProvider).changeMode(mode)
/**
 * Each test sets the answer itself, and so decides whether and when the core accepts the line.
 */
const selections = () => vi.spyOn(state.notifier(proxiesActionProvider), 'changeProxy')

// In the first row `GLOBAL` has both "Lines" and "Osaka", and the line wins over its group. In the
// second "Osaka" is no member, so the group that leads to it is selected.
test.each([
  ['the same line', ['Lines', 'Tokyo', 'Osaka'], 'Osaka'],
  ['the group of the line', ['Tokyo', 'Lines'], 'Lines'],
])('global mode keeps %s', async (_, members, selected) => {
  state.notifier(groupsProvider).set([lines, { ...group('GLOBAL', members), hidden: true }])
  const changeProxy = selections().mockResolvedValue(true)
  await changeMode('global')
  expect(changeProxy.mock.calls).toEqual([['GLOBAL', selected, { resetConnections: false }]])
  expect(mode()).toBe('global')
})

// Three different refusals: no groups although the profile has a selection; a `GLOBAL` with
// neither "Osaka" nor "Lines"; and a `URLTest` group, which is on "Tokyo" and can't be told to
// take "Osaka".
test.each([
  ['No available lines. Update your plan or contact support.', []],
  ['No available line', [lines, group('GLOBAL', ['Tokyo'])]],
  [
    'Failed to switch proxy; the previous selection has been restored',
    [lines, group('GLOBAL', ['Tokyo', 'Osaka'], 'URLTest')],
  ],
])('the mode doesn’t change if the line can’t be kept: %s', async (reason, groups) => {
  state.notifier(groupsProvider).set(groups)
  await changeMode('global')
  expect(showBanner.mock.calls).toEqual([[reason, { level: 'error' }]])
  expect(mode()).toBe('rule')
})

test('of two changes at once, the last one holds', async () => {
  state.notifier(groupsProvider).set([lines, group('GLOBAL', ['Osaka'])])
  // The open promise holds the first change inside `changeProxy`. The second call then only
  // records "rule" and returns, and once the promise resolves, the first change sees that "global"
  // is no longer wanted and leaves the mode alone.
  const core = Promise.withResolvers<boolean>()
  selections().mockReturnValue(core.promise)
  const changes = [changeMode('global'), changeMode('rule')]
  core.resolve(true)
  await Promise.all(changes)
  expect(mode()).toBe('rule')
})
