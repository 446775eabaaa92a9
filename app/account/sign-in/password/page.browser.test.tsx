/*
 * Runs the sign-in page in a browser with a fake device, whose key storage is a map and whose
 * service gives the same refusal to each request. `show` stores the logins before the page opens
 * and waits until Ann's is filled in, so the tests start from a complete form. They then follow
 * the focus, the suggested addresses and the moments at which a remembered password replaces a
 * typed one.
 */
import { expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Device } from '../../../../device/device.ts'
import { followRemoteControl } from '../../../../kit/focus/remote-control.ts'
import { showScreen } from '../../../elements/testing/show-screen.tsx'
import { decodePlatformConfig } from '../../../platform/config/config.ts'
import { platformConfigProvider } from '../../../platform/config/load.ts'
import { profilesProvider } from '../../../profiles/profiles.ts'
import { override, StateContainer } from '../../../state/container/container.ts'
import { deviceProvider } from '../../../state/machine/device.ts'
import { isTelevisionProvider } from '../../../state/machine/facts.ts'
import { platformLoginStoreProvider } from './login-store.ts'
import { PlatformLoginPage } from './page.tsx'

const config = decodePlatformConfig(
  JSON.stringify({
    schema_version: 1,
    platform_id: 'torvane-test',
    config_version: 1,
    api: { origins: ['https://api.torvane.test'] },
  }),
)

const email = page.getByRole('combobox', { name: 'Email' })
const password = page.getByLabelText('Password', { exact: true })

/** Shows the sign-in page with Ann's remembered login, the latest. The service answers sign-ins with `refusal`. */
async function show(refusal: object, isTelevision = false, others: readonly string[] = []) {
  const kept = new Map<string, string>()
  const body = new TextEncoder().encode(JSON.stringify(refusal))
  const device = {
    keys: {
      read: async (key: string) => kept.get(key),
      write: async (key: string, text: string) => void kept.set(key, text),
      remove: async (key: string) => void kept.delete(key),
    },
    system: { deviceFacts: async () => ({ manufacturer: '', model: '', systemVersion: '' }) },
    http: { request: async () => ({ status: 422, headers: [], body }) },
  }
  const state = new StateContainer([
    override(deviceProvider, device as unknown as Device),
    override(platformConfigProvider, config),
    override(profilesProvider, []),
    override(isTelevisionProvider, isTelevision),
  ])
  const logins = state.notifier(platformLoginStoreProvider)
  // These are recorded one by one and before Ann's, because the latest record comes first in the
  // list and only the first login is filled in by itself.
  for (const email of others) await logins.record({ email, password: null })
  await logins.record({ email: 'ann@home.test', password: 'old' })
  showScreen(state, <PlatformLoginPage />)
  // The logins load after the first render. Without this wait a test could touch a field before
  // they arrive, and then nothing would be filled in.
  await expect.element(password).toHaveValue('old')
}

test('after a wrong password, a message is shown and the password field has the focus', async () => {
  await show({ message: 'The password is wrong.' })
  await password.fill('tpyo')
  // This differs from the remembered address only in case, so it counts as the same one and the
  // typed password stays.
  await email.fill('Ann@home.test')
  await expect.element(password).toHaveValue('tpyo')
  // Enter in the address field is expected to move on to the password; only the next Enter
  // submits.
  await userEvent.keyboard('{Escape}{Enter}')
  await expect.element(password).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('The password is wrong.')).toBeVisible()
  await expect.element(password).toHaveFocus()
  // `login` empties the password before it sends the request, and a refusal doesn't bring it back.
  await expect.element(password).toHaveValue('')

  // Bob isn't remembered, so his address empties the password. Going back to Ann then replaces
  // what was typed for Bob by her remembered password.
  await email.fill('bob@home.test')
  await password.fill('his')
  await email.fill('ann@home.test')
  await expect.element(password).toHaveValue('old')
})

test('by keyboard, a person chooses which device gives way', async () => {
  const devices = [{ id: 7, model: 'Old phone' }]
  // A refusal with this code, a ticket and the devices in use makes the page show the limit panel
  // in place of the form.
  const data = { login_ticket: 'ticket', limit: 1, used: 1, devices }
  await show({ code: 'DEVICE_LIMIT_EXCEEDED', data })
  // Ann's password is already filled in, so Enter is enough to submit.
  await password.click()
  await userEvent.keyboard('{Enter}')
  const device = page.getByRole('checkbox', { name: /Old phone/ })
  await expect.element(page.getByRole('heading', { name: /^Every device/ })).toHaveFocus()
  // Tab goes from the heading to the device, and the space after it ticks the box.
  await userEvent.keyboard('{Tab} ')
  await expect.element(device).toBeChecked()
  await expect.element(page.getByRole('button', { name: /^Sign out/ })).toBeEnabled()
})

test('an address is completed by keyboard, and a remembered one brings its password', async () => {
  await show({})
  await email.fill('bob@o')
  await expect.element(page.getByRole('option', { name: 'bob@outlook.com' })).toBeVisible()
  // Only a whole address brings its password: 'an' is the beginning of Ann's, but matches no
  // login.
  await email.fill('an')
  await expect.element(password).toHaveValue('')
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(email).toHaveValue('an@gmail.com')
  await expect.element(password).toHaveFocus()
  await email.fill('an')
  await page.getByRole('option', { name: 'ann@home.test' }).click()
  await expect.element(password).toHaveValue('old')
})

test('the first of many suggestions is in sight', async () => {
  // Ann is recorded after these three, so hers is the first of the four addresses that contain
  // 'home'.
  await show({}, false, ['dan@home.test', 'eve@home.test', 'fay@home.test'])
  await email.fill('home')
  const first = page.getByRole('option', { name: 'ann@home.test', selected: true })
  await expect.element(first).toBeInTheDocument()
  const list = page.getByRole('listbox').element().getBoundingClientRect()
  expect(first.element().getBoundingClientRect().top).toBeGreaterThan(list.top)
})

test('a screen reader reads the field until a person goes to a suggestion', async () => {
  await show({})
  const reached = () => {
    // This attribute points a screen reader to an option while the focus stays in the field. It is
    // null when absent, which here means that the field itself is read.
    const id = email.element().getAttribute('aria-activedescendant')
    return id && document.getElementById(id)!.ariaLabel
  }
  await email.fill('bob')
  // The first suggestion is marked as selected from the start, which alone must not draw the
  // screen reader away from the typed text.
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('@gmail.com')
  expect(reached()).toBe(null)
  await userEvent.keyboard('{ArrowDown}')
  expect(reached()).toBe('bob@outlook.com')
  await userEvent.keyboard('b')
  expect(reached()).toBe(null)
})

test('the suggestions do not hold on to the arrows of a remote control', async () => {
  await show({}, true)
  onTestFinished(followRemoteControl())
  await email.fill('ann@ya')
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(page.getByRole('option', { selected: true })).toHaveTextContent('@yandex.ru')
  // The first arrow moves within the suggestions; this one has to leave the field, or a person
  // with only a remote control couldn't reach the password.
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(password).toHaveFocus()
})
