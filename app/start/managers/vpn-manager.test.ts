/*
 * Changes one VPN setting back and forth and checks when the restart banner appears and what a tap
 * on it does. A running connection is played by setting `runningVpnOptionsProvider`.
 */
import { expect, test, vi } from 'vitest'
import { runningVpnOptionsProvider } from '../../connection/run-time.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { vpnOptionsProvider } from '../../connection/vpn-options.ts'
import { type Dialogs, dialogsProvider } from '../../elements/messages/dialogs.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { vpnSettingProvider } from '../../state/settings.ts'
import { vpnManagerProvider } from './vpn-manager.ts'

test('a running connection with other settings can be started again with a tap', () => {
  const showBanner = vi.fn<Dialogs['showBanner']>()
  const dialogs = { showBanner } as Partial<Dialogs> as Dialogs
  const state = new StateContainer([override(dialogsProvider, dialogs)])
  state.read(vpnManagerProvider)
  const restartVpn = vi.spyOn(state.notifier(setupActionProvider), 'restartVpn')
  const setIpv6 = (ipv6: boolean) =>
    state.notifier(vpnSettingProvider).update((setting) => ({ ...setting, ipv6 }))

  setIpv6(true)
  expect(showBanner, 'nothing runs').not.toHaveBeenCalled()
  // The connection now runs with `ipv6` true. False differs from that and shows the banner; true
  // matches again, so the count stays at 1.
  state.notifier(runningVpnOptionsProvider).set(state.read(vpnOptionsProvider))
  setIpv6(false)
  expect(showBanner).toHaveBeenCalledOnce()
  setIpv6(true)
  expect(showBanner, 'as it runs').toHaveBeenCalledOnce()
  const [text, options] = showBanner.mock.calls[0] ?? []
  expect(text).toBe('VPN settings changed. Tap to restart')
  // Calling the callback that the banner was given takes the place of a tap.
  options?.onTap?.()
  expect(restartVpn).toHaveBeenCalledOnce()
  state.dispose()
})
