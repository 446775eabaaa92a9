/*
 * Runs the real page in a browser against a fake device that answers calls by method name. `open`
 * saves a selection, pushes the page and returns handles on the visit, the unsaved choice and the
 * saved settings. Tests read the list as a string of initials, so one comparison covers both the
 * order of the rows and which are shown.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { Device } from '../../../device/device.ts'
import { showInWindow } from '../../elements/testing/show-in-window.tsx'
import { type AccessControlProps, VpnProps } from '../../settings/vpn-props.ts'
import { override } from '../../state/container/container.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { versionProvider } from '../../state/machine/facts.ts'
import { vpnSettingProvider } from '../../state/settings.ts'
import { AccessView } from './page.tsx'
import { accessControlStateProvider } from './state.ts'
import { accessVisitProvider } from './visit.ts'

/**
 * The labels begin with different letters, which `rows` relies on. Only 'system' is a system app,
 * so it is hidden until that filter is turned off.
 */
const installed = JSON.stringify(
  ['bank', 'chat', 'viewer-im6.q16', 'system'].map((name) => ({
    packageName: name,
    label: name.toUpperCase(),
    system: name === 'system',
    internet: true,
    lastUpdateTime: 0,
  })),
)

/** Opens the page on a phone. The test can change the phone's `answers` later. */
async function open(saved: Partial<AccessControlProps>, given: Record<string, unknown> = {}) {
  const answers: Record<string, unknown> = { getPackages: installed, ...given }
  // Answers are looked up at each call, so a test can change them while the page is open. An
  // `Error` is thrown, and a method without an entry yields undefined.
  const call = vi.fn(async (_channel: string, method: string) => {
    if (answers[method] instanceof Error) throw answers[method]
    return answers[method]
  })
  const { defaults } = VpnProps
  const accessControlProps = { ...defaults.accessControlProps, enable: true, ...saved }
  const { state, navigator } = await showInWindow('phone', 'Settings page', [
    override(deviceProvider, { channels: { call, follow: async () => {} } } as unknown as Device),
    override(versionProvider, 34),
    override(vpnSettingProvider, { ...defaults, accessControlProps }),
  ])
  void navigator.push(() => <AccessView />)
  // The push is not awaited. An enabled 'More' button is the sign that the page is up.
  await expect.element(button('More')).toBeEnabled()
  return {
    answers,
    call,
    navigator,
    visit: state.notifier(accessVisitProvider),
    // The choice and the saved settings are functions, so that each call reads the present state
    // and not the one at opening.
    choice: () => state.read(accessControlStateProvider),
    saved: () => state.read(vpnSettingProvider).accessControlProps,
  }
}

const button = (name: string) => page.getByRole('button', { name, exact: true })
const box = (name: string) => page.getByRole('checkbox', { name })
const rows = () =>
  page
    .getByRole('checkbox')
    .elements()
    .map((one) => one.ariaLabel?.[0])
    .join('')

test('rows stay in place until the mode changes, and each mode keeps its list', async () => {
  const { saved } = await open({ rejectList: ['gone', 'chat'], acceptList: ['viewer-im6.q16'] })
  // 'chat' was selected at opening and is pinned to the front. 'gone' is selected too, but isn't
  // installed and has no row.
  await expect.poll(rows).toBe('CBV')
  await page.getByText('VIEWER-IM6.Q16', { exact: true }).click()
  // The list now holds three names, but the count leaves out 'gone'.
  await expect.element(page.getByText('2 selected')).toBeVisible()
  expect(rows()).toBe('CBV')
  await button('Save').click()
  // Saving sorts the list, and keeps the name of the app that isn't installed.
  expect(saved().rejectList).toEqual(['chat', 'gone', 'viewer-im6.q16'])
  await expect.element(button('Save')).not.toBeInTheDocument()
  // The pressed Save button has left the page, so the focus must have moved to another button.
  await expect.poll(() => document.activeElement?.tagName).toBe('BUTTON')

  await button('More').click()
  await page.getByRole('menuitem', { name: /^Settings/ }).click()
  // This item keeps the menu open, so the mode can be pressed right after it.
  await page.getByRole('menuitemcheckbox', { name: 'System apps' }).click()
  await page.getByRole('menuitemradio', { name: 'Whitelist mode' }).click()
  // The new mode pins its own list, which holds only the viewer. B, C and the system app, no
  // longer filtered, follow.
  await expect.poll(rows).toBe('VBCS')
  await expect.element(box('CHAT')).not.toBeChecked()
})

test('leaving asks only about a real change, and what is not saved is forgotten', async () => {
  const { navigator, saved } = await open({ rejectList: ['bank', 'chat'] })
  // Held now, so that both attempts to leave address the page's route, whatever lies on top of it
  // by then.
  const route = navigator.top
  await box('BANK').click()
  // Awaited only after Escape, because the guard waits for the answer to its question.
  const stays = route.goBack()
  await expect.element(page.getByText('Save the changes?')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await stays
  await expect.element(page.getByText('Save the changes?')).not.toBeInTheDocument()
  // Selects the app again. The comparison ignores the order, so wherever the name lands in the
  // list, nothing counts as changed.
  await box('BANK').click()
  await expect.element(button('Save')).not.toBeInTheDocument()

  await box('CHAT').click()
  void route.goBack()
  // Cancel leaves without saving, unlike Escape, which stays on the page.
  await button('Cancel').click()
  await expect.element(box('CHAT')).not.toBeInTheDocument()
  expect(saved().rejectList).toEqual(['bank', 'chat'])
  void navigator.push(() => <AccessView />)
  // The new visit starts from the saved list, in which 'chat' is still selected.
  await expect.element(box('CHAT')).toBeChecked()
})

test('the import takes package names and all that an export writes, or says that it found none', async () => {
  const { visit, choice } = await open({ rejectList: ['gone'] })
  // The installed names must be known before the import, or 'viewer-im6.q16' would not be
  // recognized.
  await expect.poll(rows).toBe('BCV')
  const paste = vi.spyOn(navigator.clipboard, 'readText')
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  // 'com' has no dot and '1com.bad' starts with a digit, so both are dropped, as is the second
  // 'com.a'. The hyphen in 'viewer-im6.q16' doesn't fit the pattern, but the app is installed.
  // 'gone' counts because it is in the saved list.
  paste.mockResolvedValue('com.a\r\n org.App_2 \ncom\n1com.bad\ncom.a\nviewer-im6.q16\ngone')
  await visit.importFromClipboard()
  await visit.exportToClipboard()
  expect(copy).toHaveBeenCalledWith('com.a\norg.App_2\nviewer-im6.q16\ngone')

  paste.mockResolvedValue('Dear Ann')
  await visit.importFromClipboard()
  await expect.element(page.getByText('No package names found in the clipboard')).toBeVisible()
  // The failed import has left the four names of the first one in place.
  expect(choice().rejectList).toHaveLength(4)
})

test('smart selection leaves hidden apps alone, and everything where the machine can’t tell', async () => {
  const { visit, choice, answers } = await open({ rejectList: ['bank', 'system'] })
  await expect.poll(rows).toBe('BCV')
  await visit.selectSmartly()
  // The phone gives no answer about these apps yet, so neither list is touched.
  expect(choice()).toMatchObject({ rejectList: ['bank', 'system'], acceptList: [] })
  answers.getChinaPackageNames = '["chat"]'
  await visit.selectSmartly()
  // 'system' is filtered out and keeps its place in the reject list. Of the visible apps, 'chat'
  // is rejected and the other two are accepted.
  expect(choice()).toMatchObject({
    rejectList: ['system', 'chat'],
    acceptList: ['bank', 'viewer-im6.q16'],
  })
})

test('a list that can’t be had says so, and is asked for again', async () => {
  const { answers } = await open({}, { getPackages: new Error('The disk is gone') })
  await expect.element(page.getByText('This page could not be loaded.')).toBeVisible()
  // Disabled for want of rows, but present, since the permission is not what is lacking.
  await expect.element(button('Select all')).toBeDisabled()
  answers.getPackages = installed
  await button('Retry').click()
  await expect.poll(rows).toBe('BCV')
  // The Retry button had the focus and is gone, so the page has to take the focus over.
  await expect.poll(() => document.activeElement?.closest('.app-access')).toBeTruthy()
})

test('a phone that hides its apps is asked for the permission', async () => {
  const { answers, call } = await open(
    {},
    { getPackages: '[]', isInstalledAppsPermissionGranted: false },
  )
  await expect.element(page.getByText(/hides the installed app list/)).toBeVisible()
  // Without permission and apps the button is left out altogether, not just disabled.
  await expect.element(button('Select all')).not.toBeInTheDocument()
  await button('Authorize').click()
  // The request was not granted, so a dialog offers the phone's settings.
  await button('Settings').click()
  await expect.poll(() => call.mock.lastCall?.[1]).toBe('openAppSettings')

  answers.getPackages = installed
  // Both answers change, as the page asks for the permission's state again after it has loaded the
  // apps.
  answers.requestInstalledAppsPermission = answers.isInstalledAppsPermissionGranted = true
  await button('Authorize').click()
  await expect.poll(rows).toBe('BCV')
})
