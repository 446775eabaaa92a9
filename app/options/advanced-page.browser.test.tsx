/*
 * Uses the advanced settings page in a real browser, with a plan that includes the settings and
 * with one that doesn't. The tests click and type as a person would, and change the state directly
 * only for what the machine would report, such as the local address.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { showPage } from '../account/testing/show-page.tsx'
import { modeActionProvider } from '../connection/mode-action.ts'
import { localIpProvider } from '../state/machine/facts.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { SimpleAdvancedSettingsPage } from './advanced-page.tsx'

test('a person shares the proxy with their network, and reads where it is', async () => {
  const { state } = await showPage(<SimpleAdvancedSettingsPage />)
  await page.getByRole('switch', { name: 'Allow LAN' }).click()
  // The address row appears only once the switch is on. Without a local address it has nothing to
  // copy.
  await expect.element(page.getByText('No network')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Copy' })).toBeDisabled()
  state.notifier(localIpProvider).set('192.168.1.20')
  // The row follows the address while the page is open, and adds the proxy's port to it.
  await expect.element(page.getByText('192.168.1.20:7890')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Copy' })).toBeEnabled()
})

test('a plan without the settings shows them, and leaves the routing free', async () => {
  const plan = { advanced_features_enabled: false }
  const { state } = await showPage(<SimpleAdvancedSettingsPage />, plan)
  await expect.element(page.getByText(/Your current plan does not include/)).toBeVisible()
  await expect.element(page.getByText('Allow LAN')).toBeVisible()
  // Locked rows have a mark in place of the switch, so there is none on the whole page.
  await expect.element(page.getByRole('switch')).not.toBeInTheDocument()
  await page.getByText('Proxy all traffic').click()
  await expect.poll(() => state.read(patchClashConfigProvider).mode).toBe('global')
})

test('the mode that an arrow key reaches is selected at once, and no longer if it can’t be had', async () => {
  const { state } = await showPage(<SimpleAdvancedSettingsPage />)
  // Holds the change of mode open, to look at the page while it is still under way.
  const change = Promise.withResolvers<void>()
  vi.spyOn(state.notifier(modeActionProvider), 'changeMode').mockReturnValue(change.promise)
  await page.getByText('Smart routing').click()
  await userEvent.keyboard('{ArrowRight}')
  const reached = document.activeElement as HTMLInputElement
  // Reads the focused radio button directly instead of polling, because it must be checked already
  // while the change is pending.
  expect([reached.labels?.[0]?.textContent, reached.checked]).toEqual(['Proxy all traffic', true])
  // The mocked change ends without having set a mode, so the choice falls back to the one that is
  // still in the state.
  change.resolve()
  await expect.element(page.getByRole('radio', { name: 'Smart routing' })).toBeChecked()
})
