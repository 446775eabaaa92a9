/*
 * Runs selectGroupProxy on groups of several types, with Tokyo as the stored choice, and checks
 * what it passes to changeProxyDebounce. That method and the banner are mocked, so nothing is sent
 * to a core.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { Group } from '../core/groups/group.ts'
import { GroupType } from '../core/groups/group-type.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { normalProfile } from '../profiles/profile.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { proxiesActionProvider } from './proxies-action.ts'
import { selectGroupProxy } from './select-group-proxy.ts'

// The last column is the name passed on. It is empty where choosing the pinned Tokyo again unpins
// it, and null where the group accepts no choice and a warning appears instead.
test.each<[GroupType, string, string | null]>([
  ['Selector', 'Osaka', 'Osaka'],
  ['Selector', 'Tokyo', 'Tokyo'],
  ['URLTest', 'Osaka', 'Osaka'],
  ['URLTest', 'Tokyo', ''],
  ['Fallback', 'Tokyo', ''],
  ['LoadBalance', 'Osaka', null],
])('in a %s group with Tokyo, %s selects "%s"', (type, name, selected) => {
  // The key has to equal the group's name below, or Tokyo wouldn't count as its choice.
  const profile = { ...normalProfile({}), selectedMap: new Map([['Lines', 'Tokyo']]) }
  const state = new StateContainer([override(currentProfileProvider, profile)])
  onTestFinished(() => state.dispose())
  const change = vi.spyOn(state.notifier(proxiesActionProvider), 'changeProxyDebounce')
  const tell = vi.spyOn(state.read(dialogsProvider), 'showBanner').mockReturnValue()
  change.mockReturnValue()

  selectGroupProxy(state, { ...Group.defaults, type, name: 'Lines' }, name)
  expect(change.mock.calls).toEqual(selected === null ? [] : [['Lines', selected]])
  expect(tell).toHaveBeenCalledTimes(selected === null ? 1 : 0)
})
