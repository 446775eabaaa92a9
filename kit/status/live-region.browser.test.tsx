/*
 * Checks what a screen reader would be given to speak as texts come, change, get covered by
 * `inert` and are uncovered again. A test draws a state, then awaits `heard()`, which returns all
 * that was spoken since the test began, so an unchanged list means silence. Drawing a new state
 * before awaiting it replaces the earlier one within the delay of `announced`.
 */
import { beforeEach, expect, test } from 'vitest'
import { show } from '../testing/show.tsx'
import { announced, LiveRegion } from './live-region.tsx'
import { followSpeech } from './testing/speech.ts'

let heard: () => Promise<readonly string[]>
beforeEach(() => {
  heard = followSpeech()
  showPage()
})

function showPage(texts: string[] = [], isUsable = true): void {
  show(
    <>
      <LiveRegion />
      <div inert={!isUsable}>
        {texts.map((text, index) => (
          <p key={index} ref={announced}>
            {text}
          </p>
        ))}
      </div>
    </>,
  )
}

test('a text is heard once when it comes, when it changes, and when it comes again', async () => {
  // Both elements announce the same words, but `announce` drops a text it was given less than 500
  // ms ago.
  showPage(['Connecting', 'Connecting'])
  expect(await heard()).toEqual(['Connecting'])
  showPage(['Connected'])
  expect(await heard()).toEqual(['Connecting', 'Connected'])
  // Removing the element discards its memory of the last text, so the same words in a new element
  // count as new.
  showPage()
  showPage(['Connected'])
  expect(await heard()).toEqual(['Connecting', 'Connected', 'Connected'])
})

test('a placeholder without a text is heard by its name', async () => {
  show(
    <>
      <LiveRegion />
      <div role="img" aria-label="Loading devices" ref={announced} />
    </>,
  )
  expect(await heard()).toEqual(['Loading devices'])
})

test('a text on a page that can’t be used is heard when it can be, unless it was before', async () => {
  showPage(['The password is wrong'], false)
  expect(await heard()).toEqual([])
  showPage(['The password is wrong'])
  expect(await heard()).toEqual(['The password is wrong'])

  // The element stays mounted and remembers what it said, so uncovering it with the same text adds
  // nothing to the list.
  showPage(['The password is wrong'], false)
  await heard()
  showPage(['The password is wrong'])
  expect(await heard()).toEqual(['The password is wrong'])
})

test('a control’s description is heard with the control on coming back to it, and whenever it changes', async () => {
  const showControl = (status: string, isUsable = true) =>
    show(
      <>
        <LiveRegion />
        <div inert={!isUsable}>
          <button type="button" aria-describedby="status">
            Connect
          </button>
          <p id="status" ref={announced}>
            {status}
          </p>
        </div>
      </>,
    )
  showControl('Disconnected', false)
  await heard()
  showControl('Disconnected')
  // The focus must be on the button before the 250 ms delay ends, as only then is it checked
  // whether the focused control is described by the text.
  document.querySelector('button')!.focus()
  expect(await heard()).toEqual([])
  // The text wasn't covered in between, so the change is spoken although its control has the
  // focus.
  showControl('Connected')
  expect(await heard()).toEqual(['Connected'])
})

test('an alert’s text is heard with the alert, and from the live region only once it changes', async () => {
  const alert = (text: string) =>
    show(
      <>
        <LiveRegion />
        <div role="alertdialog" aria-label="Payment" tabIndex={-1}>
          <p ref={announced}>{text}</p>
          <button type="button" autoFocus>
            Done
          </button>
        </div>
      </>,
    )
  // When the text's ref runs, the focus isn't in the alert yet, so the text is taken as already
  // read along with it.
  alert('Paid')
  expect(await heard()).toEqual([])
  alert('Activated')
  expect(await heard()).toEqual(['Activated'])
})
