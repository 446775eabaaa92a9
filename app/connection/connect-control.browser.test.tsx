/*
 * Drives the rendered `ConnectControl` through a failed and then a successful connection, using
 * only the keyboard. The container is given a profile, a core status and one group, and
 * `setRunning` is replaced, so no real connection is opened. Each stage changes state or settles a
 * promise, then waits for the text of the status element, which holds the connection's state and
 * the line's name.
 */
import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Group } from '../core/group.ts'
import { groupsProvider } from '../lines/groups.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { normalProfile } from '../profiles/profile.ts'
import { startTimeProvider } from '../state/connection.ts'
import { override, StateContainer } from '../state/container.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { StateContext } from '../state/use-provider.ts'
import { ConnectControl } from './connect-control.tsx'
import { runningVpnOptionsProvider } from './run-time.ts'
import { setupActionProvider } from './setup-action.ts'
import { vpnOptionsProvider } from './vpn-options.ts'

const tokyo = { name: 'Tokyo', type: 'Vless', now: null, providerName: null }
const lines: Group = {
  ...Group.defaults,
  type: 'Selector',
  name: 'Lines',
  all: [tokyo],
  now: 'Tokyo',
}

test('a person connects with the keyboard, and hears what becomes of it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const state = new StateContainer([
    override(currentProfileProvider, normalProfile({})),
    override(coreStatusProvider, 'connected'),
    override(groupsProvider, [lines]),
  ])
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => {
    root.unmount()
    state.dispose()
  })
  root.render(
    <StateContext value={state}>
      <ConnectControl />
    </StateContext>,
  )
  const status = page.getByRole('status')
  await expect.element(status).toHaveTextContent('DisconnectedTokyo')

  const setRunning = vi.spyOn(state.notifier(setupActionProvider), 'setRunning')
  // Only the next call is answered with `false`, which has to show as a failure.
  setRunning.mockResolvedValueOnce(false)
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(status).toHaveTextContent('Connection failedTokyo')

  const opening = Promise.withResolvers<boolean>()
  // The replacement sets the start time itself and leaves its promise open, which holds the
  // control at "Connecting…" until the test goes on.
  setRunning.mockImplementationOnce(() => {
    state.notifier(startTimeProvider).set(Date.now())
    return opening.promise
  })
  // There is no second Tab: the button must have kept the focus after the failure.
  await userEvent.keyboard('{Enter}')
  await expect.element(status).toHaveTextContent('Connecting…Tokyo')
  // A start time alone isn't enough for "Connected"; the options of the running VPN are set as
  // well.
  state.notifier(runningVpnOptionsProvider).set(state.read(vpnOptionsProvider))
  opening.resolve(true)
  await expect.element(status).toHaveTextContent('ConnectedTokyo')
  // The button now has another name but must still hold the focus, or a keyboard user would lose
  // their place.
  await expect.element(page.getByRole('button', { name: 'Disconnect' })).toHaveFocus()
})
