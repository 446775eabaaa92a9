/*
 * Tests the dialogs through their public methods against a real state container, in which only the
 * device is replaced. Clocks are fake, so the banner times of `banners.ts` can be checked to the
 * millisecond: tests show something, advance the clock with `after` and compare the texts that are
 * left. Questions are answered by calling `close` on the entries of the open dialogs' list, as
 * nothing is rendered here. Each test gets a new container, because waiting banners and open
 * dialogs live in it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Device } from '../../device/device.ts'
import { DeviceError } from '../../device/device-error.ts'
import { override, StateContainer } from '../state/container.ts'
import { deviceProvider } from '../state/device.ts'
import { viewSizeProvider } from '../state/view.ts'
import { bannersProvider } from './banners.ts'
import { type Dialogs, dialogsProvider } from './dialogs.ts'
import { openDialogsProvider } from './open-dialogs.ts'

let state: StateContainer
let dialogs: Dialogs
const open = vi.fn<Device['links']['open']>()
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  // The mock is shared by all tests, and one of them leaves it rejecting.
  open.mockReset()
  // Only `links.open` exists on this device, so the cast hides that reading anything else from it
  // gives undefined.
  state = new StateContainer([override(deviceProvider, { links: { open } } as unknown as Device)])
  dialogs = state.read(dialogsProvider)
})
afterEach(() => {
  // Disposed while the clock is still fake, so that the banners' timers are cleared by the same
  // clock that started them.
  state.dispose()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** The texts of the banners on the screen, the newest first. */
const banners = () =>
  state
    .read(bannersProvider)
    .filter(({ leaving }) => !leaving)
    .map(({ text }) => text)
/**
 * The level follows from the text: whatever starts with 'error' is an error, the rest is info.
 */
const show = (...texts: string[]) => {
  for (const text of texts) {
    dialogs.showBanner(text, { level: text.startsWith('error') ? 'error' : 'info' })
  }
}
/**
 * Times are relative, so they add up over a test. The async form also lets promise callbacks run
 * between the timers.
 */
const after = async (time: number) => {
  await vi.advanceTimersByTimeAsync(time)
  return banners()
}

test('banners of a phone come one after another, errors first, and repeats once', async () => {
  // 'one' is shown at once. The empty text is ignored, the second 'two' is dropped as it already
  // waits, and 'error' waits behind 'two' but is taken first.
  show('one', '', 'two', 'two', 'error')
  expect(banners()).toEqual(['one'])
  await after(2000)
  // Said again while on the screen, 'one' starts its 3000 ms anew at 2000, so it goes at 5000
  // instead of 3000.
  show('one')
  expect(await after(2999)).toEqual(['one'])
  expect(await after(1)).toEqual([])
  // A phone shows the next one only after the 170 ms exit of the last.
  expect(await after(170)).toEqual(['error'])
  // An error could stay for 6000 ms, but since 'two' is waiting it makes room after 3150.
  expect(await after(3149), 'long enough to be read').toEqual(['error'])
  expect(await after(1)).toEqual([])
  expect(await after(170)).toEqual(['two'])
  expect(await after(10_000)).toEqual([])
  expect(state.read(bannersProvider)).toEqual([])
})

test('a banner that offers something makes no room', async () => {
  dialogs.showBanner('Tap to restart', { onTap: () => {} })
  show('error')
  // With `onTap`, an info banner stays for 6000 ms like an error, even though another is waiting.
  // The next step covers the last millisecond and the exit: 1 + 170.
  expect(await after(5999)).toEqual(['Tap to restart'])
  expect(await after(171)).toEqual(['error'])
})

test('a wide window has three banners at once', async () => {
  state.notifier(viewSizeProvider).set({ width: 1200, height: 800 })
  show('error 1', 'error 2', 'error 3', 'error 4')
  expect(banners()).toEqual(['error 3', 'error 2', 'error 1'])
  // 'error 1' is the oldest and makes room first. With space for several, 'error 4' comes in
  // during that exit, without the 170 ms in between.
  expect(await after(3150)).toEqual(['error 4', 'error 3', 'error 2'])
})

test('of many waiting banners the oldest are dropped, errors last', async () => {
  // 'first' is on the screen, and 'error' with '0' to '6' fills the eight waiting places. '7' then
  // pushes out '0', and '8' pushes out '1', since the oldest that isn't an error goes first.
  show('first', 'error', ...Array.from({ length: 9 }, (_, number) => `${number}`))
  const seen = []
  // A banner takes 3170 ms with its exit, or 3320 for the waiting error. Steps of 3500 are a
  // little longer than both but drift too little over nine banners to skip one, so each is seen
  // exactly once.
  for (let shown = banners(); shown.length > 0; shown = await after(3500)) seen.push(...shown)
  expect(seen).toEqual(['first', 'error', '2', '3', '4', '5', '6', '7', '8'])
})

test('a question has one answer, or none', async () => {
  const answers = [true, false, null]
  // Not awaited yet, as the promises settle only when the dialogs are closed below.
  const asked = answers.map(() => dialogs.showSaveChanges())
  const shown = state.read(openDialogsProvider)
  expect(shown[0]?.content).toMatchObject({ title: 'Tip', text: 'Save the changes?' })
  for (const [index, { close }] of shown.entries()) {
    close(answers[index])
    // The second call must not change the answer already given.
    close(true)
  }
  expect(await Promise.all(asked)).toEqual(answers)
  // Closed dialogs stay in the list while they leave, so it is empty only after some time.
  await after(1000)
  expect(state.read(openDialogsProvider)).toEqual([])
})

test('a link is opened when the person agrees, and its failure told', async () => {
  const openUrl = async (agrees: boolean | null) => {
    const opened = dialogs.openUrl('https://torvane.example/plan')
    // `openUrl` asks before its first await, so the question is already in the list here. The
    // newest is taken, as earlier ones may still be leaving.
    state.read(openDialogsProvider).at(-1)?.close(agrees)
    await opened
  }
  await openUrl(null)
  await openUrl(false)
  expect(open).not.toHaveBeenCalled()
  await openUrl(true)
  expect(open.mock.calls).toEqual([['https://torvane.example/plan']])
  expect(banners()).toEqual([])
  open.mockRejectedValue(new DeviceError('platform', 'No browser'))
  await openUrl(true)
  // The person gets the general text; the device's own 'No browser' doesn't appear in the banner.
  expect(banners()).toEqual(['Unable to contact the platform. Please try again.'])
})
