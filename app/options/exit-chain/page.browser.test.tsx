/*
 * Tests the exit proxy page in a browser, from the switch through the form to the stored setting.
 * The first test corrects one wrong entry after another until the proxy can be saved. The others
 * change the state behind the page, by taking the right away from the plan or spoiling the stored
 * text, and check that the person can still switch the proxy off or read it again.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { showPage } from '../../account/testing/show-page.tsx'
import { Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { socks5ChainProvider } from './chain.ts'
import { SimpleSocks5ChainPage } from './page.tsx'

const field = (name: string) => page.getByRole('textbox', { name, exact: true })
const toggle = page.getByRole('switch')
/**
 * Leaves out messages inside an aria-hidden part of the page. It is a function so that each poll
 * looks at the document anew.
 */
const complaint = () => document.querySelector('.inline-message:not([aria-hidden=true] *)')

test('the switch asks for a proxy first, and explains what is wrong with one', async () => {
  const { state } = await showPage(<SimpleSocks5ChainPage />)
  await toggle.click()
  await expect.element(field('Host')).toHaveAccessibleDescription(/Currently supports SOCKS5/)
  await expect.element(field('Username')).toHaveAccessibleDescription(/Leave both empty/)
  // The protocol makes this host invalid, but no complaint may appear before the first attempt to
  // save.
  await field('Host').fill('socks5://exit.test')
  await expect.poll(complaint).toBe(null)
  await userEvent.keyboard('{Enter}')
  await expect.element(field('Port')).toHaveFocus()
  // The three presses go from port to username, from there to password, and then submit the form.
  await userEvent.keyboard('{Enter}{Enter}{Enter}')
  await expect.element(page.getByText(/without a protocol/)).toBeVisible()
  await expect.element(field('Host')).toHaveAttribute('aria-invalid', 'true')

  // The spaces are trimmed before saving. The brackets seen later belong to the display; the
  // stored host is "::1".
  await field('Host').fill(' ::1 ')
  await field('Port').fill('0')
  await expect.element(page.getByText(/between 1 and 65535/)).toBeVisible()
  await field('Port').fill('1081')
  // A password without a username is refused: both must be filled, or neither.
  await field('Password').fill('secret')
  await expect.element(page.getByText(/both username and password/)).toBeVisible()
  await field('Username').fill('ann')
  await expect.poll(complaint).toBe(null)
  await page.getByRole('button', { name: 'Save' }).click()

  await expect.element(page.getByText('[::1]:1081')).toBeVisible()
  await expect.element(toggle).toBeChecked()
  expect(state.notifier(socks5ChainProvider).value).toEqual({
    enabled: true,
    host: '::1',
    port: 1081,
    username: 'ann',
    password: 'secret',
  })
})

test('an exit proxy can still be disabled when the plan no longer includes it', async () => {
  const { state } = await showPage(<SimpleSocks5ChainPage />)
  const chain = { ...Socks5ChainConfig.defaults, enabled: true, host: 'exit.test' }
  // Must happen while the plan still includes the exit, because an enabled config is refused
  // afterwards.
  await state.notifier(socks5ChainProvider).save('ann@home.test', chain)
  const account = state.notifier(platformAccountProvider)
  const { subscription } = account.state
  // @ts-expect-error Only the account itself changes its state.
  account.state = { ...account.state, subscription: { ...subscription, socks5ChainEnabled: false } }
  await expect.element(page.getByText(/Proxy traffic is blocked/)).toBeVisible()
  // Switching off passes the setting's check without a look at the plan. Afterwards the switch
  // itself is gone.
  await toggle.click()
  await expect.poll(complaint).toBe(null)
  await expect.element(toggle).not.toBeInTheDocument()
  expect(state.notifier(socks5ChainProvider).value?.enabled).toBe(false)
})

test('what could not be read is read again when the person asks for it', async () => {
  const { state, kept } = await showPage(<SimpleSocks5ChainPage />)
  const setting = state.notifier(socks5ChainProvider)
  await setting.save('ann@home.test', { ...Socks5ChainConfig.defaults, host: 'exit.test' })
  const [[key, text] = ['', '']] = kept
  // This is valid JSON but an array instead of a config, so the reload fails on its shape.
  kept.set(key, '[]')
  setting.reload()
  await expect.element(page.getByText(/Could not read the saved proxy/)).toBeVisible()
  // Restores the good text before the retry, which has to read the storage again to show the
  // address.
  kept.set(key, text)
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.element(page.getByText('exit.test:1080')).toBeVisible()
})
