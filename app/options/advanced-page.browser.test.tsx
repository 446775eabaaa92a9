import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { showPage } from '../account/testing/show-page.tsx'
import { localIpProvider } from '../state/machine/facts.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { SimpleAdvancedSettingsPage } from './advanced-page.tsx'

test('a person shares the proxy with their network, and reads where it is', async () => {
  const { state } = await showPage(<SimpleAdvancedSettingsPage />)
  await page.getByRole('switch', { name: 'Allow LAN' }).click()
  await expect.element(page.getByText('No network')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Copy' })).toBeDisabled()
  state.notifier(localIpProvider).set('192.168.1.20')
  await expect.element(page.getByText('192.168.1.20:7890')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Copy' })).toBeEnabled()
})

test('a plan without the settings shows them, and leaves the routing free', async () => {
  const plan = { advanced_features_enabled: false }
  const { state } = await showPage(<SimpleAdvancedSettingsPage />, plan)
  await expect.element(page.getByText(/Your current plan does not include/)).toBeVisible()
  await expect.element(page.getByText('Allow LAN')).toBeVisible()
  await expect.element(page.getByRole('switch')).not.toBeInTheDocument()
  await page.getByText('Proxy all traffic').click()
  await expect.poll(() => state.read(patchClashConfigProvider).mode).toBe('global')
})
