/*
 * Runs the real scanner page in a browser with a camera made from a canvas. `open` replaces
 * `getUserMedia` by promises that the test settles itself, so it decides when a camera is granted,
 * refused or late. `playCamera` supplies the stream, whose pictures go through the page's own
 * reading of codes. The state of the track then tells whether the page has let go of the camera.
 */
import encodeQR from 'qr'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { showPage } from '../testing/show-page.tsx'
import { ScanPage } from './scan-page.tsx'

/** Opens the scanner. `start` returns the camera request with that number, for the test to settle. */
async function open() {
  // One entry for each request, in order. `start(2)` waits until there are exactly two, so it also
  // fails if the page asks more often than expected.
  const starts: PromiseWithResolvers<MediaStream>[] = []
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(() => {
    starts.push(Promise.withResolvers())
    return starts.at(-1)!.promise
  })
  onTestFinished(() => void vi.restoreAllMocks())
  const { state } = await showPage(null)
  await expect.poll(() => document.querySelector('.navigator')).not.toBeNull()
  const result = state.read(rootNavigatorProvider).push(() => <ScanPage />)
  const start = async (number: number) => {
    await expect.poll(() => starts).toHaveLength(number)
    return starts[number - 1]!
  }
  return { state, result, start }
}

/** A fake camera that shows a QR code with `hold`. */
function playCamera() {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 400 })
  const drawing = canvas.getContext('2d')!
  // Paints over the former code. Modules of 8 pixels from an offset of 40 leave a white margin
  // around the code, which a reader needs to find it; up to 45 modules fit into the 400 pixels.
  const hold = (text: string) => {
    drawing.fillStyle = 'white'
    drawing.fillRect(0, 0, 400, 400)
    drawing.fillStyle = 'black'
    for (const [y, row] of encodeQR(text, 'raw').entries()) {
      for (const [x, isDark] of row.entries())
        if (isDark) drawing.fillRect(40 + x * 8, 40 + y * 8, 8, 8)
    }
  }
  // A captured canvas delivers a new frame when it is drawn on, so it is drawn onto itself to keep
  // the video going while the code stays the same.
  const filming = setInterval(() => drawing.drawImage(canvas, 0, 0), 50)
  onTestFinished(() => clearInterval(filming))
  const stream = canvas.captureStream()
  return { stream, track: stream.getVideoTracks()[0]!, hold }
}

test('it ignores other QR codes, and closes with a sign-in code even below a dialog', async () => {
  const { state, result, start } = await open()
  const { stream, track, hold } = playCamera()
  // The track of a canvas has no flashlight, so the capability and the call that switches it are
  // both faked.
  vi.spyOn(track, 'getCapabilities').mockReturnValue({ torch: true } as MediaTrackCapabilities)
  const constrain = vi.spyOn(track, 'applyConstraints').mockResolvedValue()
  hold('https://host.test')
  ;(await start(1)).resolve(stream)
  await expect.element(page.getByText('This is not a sign-in QR code')).toBeVisible()
  await page.getByRole('button', { name: 'Flashlight' }).click()
  expect(constrain).toHaveBeenCalledWith({ advanced: [{ torch: true }] })
  // The ordinary hint returns after two seconds although the same code is still in view, because a
  // text that repeats isn't reported again.
  await expect.element(page.getByText(/^Point the camera/)).toBeVisible()

  // Puts a dialog above the scanner, so the code has to close a route that isn't the topmost one.
  void state.read(dialogsProvider).showMessage('Something else')
  hold('{"version":1,"qr_id":"a","scan_secret":"b"}')
  expect(await result).toEqual({ qrId: 'a', scanSecret: 'b' })
  await expect.poll(() => track.readyState).toBe('ended')
})

test('the camera stops while the page is hidden, and the page can be closed during the permission prompt', async () => {
  const { state, result, start } = await open()
  ;(await start(1)).reject(new DOMException('', 'NotAllowedError'))
  await expect.element(page.getByText('Camera permission required')).toBeVisible()
  // After a refusal the page waits for this button before it makes its second request.
  await page.getByRole('button', { name: 'Retry' }).click()
  const first = playCamera()
  ;(await start(2)).resolve(first.stream)
  await expect.element(page.getByText(/^Point the camera/)).toBeVisible()
  state.notifier(appVisibleProvider).set(false)
  await expect.poll(() => first.track.readyState).toBe('ended')
  state.notifier(appVisibleProvider).set(true)
  // The third request comes from the page being visible again. It is left open, as if the browser
  // were still asking the person.
  const unanswered = await start(3)

  await page.getByRole('button', { name: 'Close' }).click()
  expect(await result).toBe(null)
  const late = playCamera()
  // The stream arrives when its page is already gone, and has to be stopped all the same, or the
  // camera would stay on.
  unanswered.resolve(late.stream)
  await expect.poll(() => late.track.readyState).toBe('ended')
})
