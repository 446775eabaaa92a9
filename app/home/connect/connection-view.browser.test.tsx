/*
 * Plays through the connection view in a browser as a person would, by keyboard, mouse and
 * accessible names. `show` renders the view over a state container with an account, a profile and
 * one line in place. The tests then replace `setRunning`, or the navigator's `push`, with a spy,
 * and set the start time and running options themselves, so they decide when a connection starts,
 * opens or fails.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { canConnectProvider, platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import { type SimpleAccount, simpleAccountProvider } from '../../account/plan/presentation.ts'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { type PlatformAccountState, signedOut } from '../../account/session/state.ts'
import { signedInState } from '../../account/testing/signed-in-state.ts'
import { runningVpnOptionsProvider } from '../../connection/run-time.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { trafficsProvider } from '../../connection/traffic.ts'
import { vpnOptionsProvider } from '../../connection/vpn-options.ts'
import { Group } from '../../core/groups/group.ts'
import { Traffic } from '../../core/reports/traffic.ts'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import { groupsProvider } from '../../lines/groups.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { normalProfile } from '../../profiles/profile.ts'
import { startTimeProvider } from '../../state/connection.ts'
import { type Override, override, StateContainer } from '../../state/container/container.ts'
import { derive } from '../../state/container/provide.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { SimpleConnectionView } from './connection-view.tsx'

/**
 * The view shows this name as “Tokyo · 01”, without the flag and the protocol.
 */
const tokyo = { name: '🇯🇵 Tokyo-01-vless', type: 'Vless', now: null, providerName: null }
const lines: Group = {
  ...Group.defaults,
  type: 'Selector',
  name: 'Lines',
  all: [tokyo],
  now: tokyo.name,
}
const profile = normalProfile({})

function show(account: PlatformAccountState, overrides: Override[] = []) {
  const state = new StateContainer([
    override(platformAccountProvider, account),
    override(canConnectProvider, account.session !== null),
    override(platformProfileIdProvider, profile.id),
    override(currentProfileProvider, profile),
    override(coreStatusProvider, 'connected'),
    override(groupsProvider, [lines]),
    ...overrides,
  ])
  showScreen(state, <SimpleConnectionView />)
  return state
}

/**
 * The pattern fits “Connecting…”, “Disconnect” and “Sign in to connect” too, so the locator still
 * finds the button when its name changes. Other buttons can match as well, hence `first`.
 */
const mascot = page.getByRole('button', { name: /connect/i }).first()

test('a person connects with the keyboard, and hears what becomes of it', async () => {
  const state = show(signedInState())
  await expect.element(mascot).toHaveAccessibleDescription('Disconnected')
  await expect.element(page.getByText('Tokyo · 01')).toBeVisible()

  const setRunning = vi.spyOn(state.notifier(setupActionProvider), 'setRunning')
  // The first attempt reports failure. Each of the two attempts has its own one-time result, so
  // their order matters.
  setRunning.mockResolvedValueOnce(false)
  await userEvent.keyboard('{Tab}{Tab}')
  await userEvent.keyboard('{Enter}')
  await expect.element(mascot).toHaveAccessibleDescription('Connection failed')
  // The failure must be readable on the screen once, not repeated by another part of the view.
  expect(page.getByText('Connection failed', { exact: true }).elements()).toHaveLength(1)

  // The test holds this promise open to keep the second attempt loading for as long as it needs.
  const opening = Promise.withResolvers<boolean>()
  setRunning.mockImplementationOnce(() => {
    // The start time is set while the action is still pending, as for a connection that has
    // started but isn't open.
    state.notifier(startTimeProvider).set(performance.now())
    return opening.promise
  })
  await userEvent.keyboard('{Enter}')
  await expect.element(mascot).toHaveAccessibleName('Connecting…')
  // A press while connecting must do nothing: the count stays at the two earlier attempts.
  await userEvent.keyboard('{Enter}')
  expect(setRunning).toHaveBeenCalledTimes(2)

  // 1536 bytes are 1.5 × 1024. The speed must stay out of sight until the connection is open, even
  // though traffic is already known.
  state.notifier(trafficsProvider).addTraffic({ ...Traffic.defaults, down: 1536 })
  await expect.element(page.getByText('1.5 KB/s')).not.toBeInTheDocument()
  // Set before the promise resolves, because the status remains “connecting” as long as there are
  // no running options, even after the action has succeeded.
  state.notifier(runningVpnOptionsProvider).set(state.read(vpnOptionsProvider))
  opening.resolve(true)
  await expect.element(mascot).toHaveAccessibleDescription('Connected')
  await expect.element(page.getByText('1.5 KB/s')).toBeVisible()
  // Only Enter was pressed since the two Tabs, so the focus must have survived every change of the
  // button's label and icon.
  await expect.element(page.getByRole('button', { name: 'Disconnect' }).first()).toHaveFocus()
})

test('a connection can be ended when the account can’t be shown', async () => {
  // Throws whenever the account is read, so the parts of the view that need it fail to render.
  const broken = derive((): SimpleAccount => {
    throw new Error('Broken')
  })
  const state = show(signedInState(), [override(simpleAccountProvider, broken)])
  // With a start time and running options, the connection counts as open without any press.
  state.notifier(startTimeProvider).set(performance.now())
  state.notifier(runningVpnOptionsProvider).set(state.read(vpnOptionsProvider))
  const setRunning = vi.spyOn(state.notifier(setupActionProvider), 'setRunning')
  setRunning.mockResolvedValue(true)
  await expect.element(page.getByText('This could not be shown.').first()).toBeVisible()
  const disconnect = page.getByRole('button', { name: 'Disconnect' })
  // `query` returns null without a match and throws on several, so exactly one button to
  // disconnect must be left beside the failure.
  expect(disconnect.query()).not.toBe(null)
  await disconnect.click()
  // `false` asks for the connection to end.
  expect(setRunning).toHaveBeenCalledWith(false)
})

test('whoever can’t connect is led to what they can do about it', async () => {
  // Replacing `push` records the attempts to open a page without opening one, so the view stays in
  // place for the second click.
  const signIn = vi.spyOn(show(signedOut).read(rootNavigatorProvider), 'push')
  signIn.mockResolvedValue(null)
  await expect.element(mascot).toHaveAccessibleName('Sign in to connect')
  await expect.element(page.getByText('No available line')).toBeVisible()
  // The first and the last button of this name must each lead to a page, which makes two calls.
  const ways = page.getByRole('button', { name: 'Sign in to connect' })
  await ways.first().click()
  await ways.last().click()
  expect(signIn).toHaveBeenCalledTimes(2)
})
