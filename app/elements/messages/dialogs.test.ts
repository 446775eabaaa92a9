/*
 * Tests the dialogs without rendering them. An open dialog is a route of the root navigator, so a
 * test answers it by closing that route and then awaits the promise. The device is replaced by an
 * object that can only open links, and time is faked, so that the pause after a double tap needs
 * no waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Device } from '../../../device/device.ts'
import { DeviceError } from '../../../device/device-error.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { rootNavigatorProvider } from '../pages/root-navigator.ts'
import { bannersProvider } from './banners.ts'
import { type Dialogs, dialogsProvider } from './dialogs.ts'

let state: StateContainer
let dialogs: Dialogs
const open = vi.fn<Device['links']['open']>()
beforeEach(() => {
  vi.useFakeTimers()
  // The mock is shared by the tests, so its calls and the rejection set by one of them have to be
  // cleared.
  open.mockReset()
  state = new StateContainer([override(deviceProvider, { links: { open } } as unknown as Device)])
  dialogs = state.read(dialogsProvider)
})
afterEach(() => {
  state.dispose()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const banners = () => state.read(bannersProvider).banners.map(({ text }) => text)

test('a question has one answer, or none', async () => {
  const answers = [true, false, null]
  const asked = answers.map(() => dialogs.showSaveChanges())
  // The first route isn't a dialog. The others are in the order in which they were asked, so they
  // match `answers` by index.
  const [, ...questions] = state.read(rootNavigatorProvider).routes
  for (const [index, question] of questions.entries()) {
    question.close(answers[index])
    // A second close must change nothing: the question answered with false still gives false.
    question.close(true)
  }
  expect(await Promise.all(asked)).toEqual(answers)
  expect(state.read(rootNavigatorProvider).depth).toBe(0)
})

test('a link is opened when the person agrees, and its failure told', async () => {
  const openUrl = async (agrees: boolean | null) => {
    // Not awaited yet, since the promise waits for the answer given on the next line. The question
    // is already the top route by then.
    const opened = dialogs.openUrl('https://torvane.example/plan')
    state.read(rootNavigatorProvider).top.close(agrees)
    await opened
  }
  await openUrl(null)
  await openUrl(false)
  expect(open).not.toHaveBeenCalled()
  await openUrl(true)
  expect(open.mock.calls).toEqual([['https://torvane.example/plan']])
  expect(banners()).toEqual([])
  // For half a second, another link counts as part of the same double tap.
  vi.advanceTimersByTime(500)
  // `openOutside` catches this error, so `openUrl` still resolves and the failure shows up only as
  // a banner.
  open.mockRejectedValue(new DeviceError('platform', 'No browser'))
  await openUrl(true)
  expect(banners()).toEqual(['Unable to contact the platform. Please try again.'])
})

test('a link is shown as it will be opened', async () => {
  const showMessage = vi.spyOn(dialogs, 'showMessage').mockResolvedValue(null)
  await dialogs.openUrl('https://evil.test/\u202Etset.knab//:sptth')
  // U+202E makes the text after it display from right to left, so the address would read
  // differently from what it is. `URL` turns it into its UTF-8 bytes, %E2%80%AE, which stay
  // visible.
  expect(showMessage.mock.calls[0]?.[0]).toBe('https://evil.test/%E2%80%AEtset.knab//:sptth')
})
