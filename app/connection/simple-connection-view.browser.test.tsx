/*
 * The view is rendered in a real browser with an account, a profile and one line in place, and is
 * driven by keyboard and clicks. Only setRunning is replaced, so the status text, the speed and
 * the focus come from the real providers and components. The first test walks through a failed and
 * then a successful attempt, and the second covers an account that can't connect.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Group } from '../core/group.ts'
import { Traffic } from '../core/traffic.ts'
import { showScreen } from '../elements/testing/show-screen.tsx'
import { groupsProvider } from '../lines/groups.ts'
import { accountProfileIdProvider } from '../profiles/account-answers.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { normalProfile } from '../profiles/profile.ts'
import { startTimeProvider } from '../state/connection.ts'
import { override, StateContainer } from '../state/container.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import {
  type AccountStanding,
  accountStandingProvider,
  mayConnectProvider,
} from './account-answers.ts'
import { runningVpnOptionsProvider } from './run-time.ts'
import { setupActionProvider } from './setup-action.ts'
import { SimpleConnectionView } from './simple-connection-view.tsx'
import { trafficsProvider } from './traffic.ts'
import { vpnOptionsProvider } from './vpn-options.ts'

const tokyo = { name: '🇯🇵 Tokyo-01-vless', type: 'Vless', now: null, providerName: null }
const lines: Group = {
  ...Group.defaults,
  type: 'Selector',
  name: 'Lines',
  all: [tokyo],
  now: tokyo.name,
}
const profile = normalProfile({})

/**
 * Starts from an active account, and a test passes only what differs. mayConnectProvider follows
 * isActive, so the two can't contradict each other.
 */
function show(account: Partial<AccountStanding>) {
  const standing: AccountStanding = {
    isActive: true,
    expression: 'paid',
    label: () => 'Plan active',
    summary: () => '365 days left',
    remedy: { label: () => 'Retry', run: () => {} },
    ...account,
  }
  const state = new StateContainer([
    override(accountStandingProvider, standing),
    override(mayConnectProvider, standing.isActive),
    override(accountProfileIdProvider, profile.id),
    override(currentProfileProvider, profile),
    override(coreStatusProvider, 'connected'),
    override(groupsProvider, [lines]),
  ])
  showScreen(state, <SimpleConnectionView />)
  return state
}

const status = page.getByRole('status')

test('a person connects with the keyboard, and hears what becomes of it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const state = show({})
  await expect.element(status).toHaveTextContent('Disconnected')
  // The readable form of the line named '🇯🇵 Tokyo-01-vless': flag and protocol are gone.
  await expect.element(page.getByText('Tokyo · 01')).toBeVisible()

  const setRunning = vi.spyOn(state.notifier(setupActionProvider), 'setRunning')
  setRunning.mockResolvedValueOnce(false)
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(status).toHaveTextContent('Connection failed')

  // The promise stays open until the test resolves it, which holds the view in its connecting
  // state long enough to examine it.
  const opening = Promise.withResolvers<boolean>()
  setRunning.mockImplementationOnce(() => {
    // The start time is already set while the attempt is pending, and the status must still say
    // that it is connecting.
    state.notifier(startTimeProvider).set(Date.now())
    return opening.promise
  })
  await userEvent.keyboard('{Enter}')
  await expect.element(status).toHaveTextContent('Connecting…')
  // The button is only aria-disabled, so this key press does reach it. The count stays at two, one
  // failed attempt and one pending, because a press while busy is ignored.
  await userEvent.keyboard('{Enter}')
  expect(setRunning).toHaveBeenCalledTimes(2)

  // 1536 bytes are 1.5 × 1024, shown as 1.5 KB/s, but only once the connection is up.
  state.notifier(trafficsProvider).addTraffic({ ...Traffic.defaults, down: 1536 })
  await expect.element(page.getByText('1.5 KB/s')).not.toBeInTheDocument()
  state.notifier(runningVpnOptionsProvider).set(state.read(vpnOptionsProvider))
  opening.resolve(true)
  await expect.element(status).toHaveTextContent('Connected')
  await expect.element(page.getByText('1.5 KB/s')).toBeVisible()
  // The focus has stayed on the same button throughout, although its name has changed.
  await expect.element(page.getByRole('button', { name: 'Disconnect' }).first()).toHaveFocus()
})

test('whoever can’t connect is led to what they can do about it', async () => {
  const signIn = vi.fn()
  show({
    isActive: false,
    expression: 'guest',
    label: () => 'Signed out',
    remedy: { label: () => 'Sign in to connect', run: signIn },
  })
  await expect.element(status).toHaveTextContent('Signed out')
  await expect.element(page.getByText('No available line')).toBeVisible()
  // Two buttons carry the remedy's label, and both must run it, hence two calls.
  const ways = page.getByRole('button', { name: 'Sign in to connect' })
  await ways.first().click()
  await ways.last().click()
  expect(signIn).toHaveBeenCalledTimes(2)
})
