/*
 * Checks in a browser that the focus stays in an area when its control is disabled or removed.
 * Work supplies a button that goes busy and one that comes and goes; the other tests use plain
 * markup. A mutation observer puts lost focus back after the change, so those results are awaited,
 * while focusArea acts at once.
 */
import { useState } from 'react'
import { expect, onTestFinished, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { TextButton } from '../controls/button.tsx'
import { show } from '../testing/show.tsx'
import { focusArea } from './focus-area.ts'
import { keepFocus, keepFocusWithin } from './keep-focus-within.ts'

function Work() {
  const [starts, setStarts] = useState(0)
  const [isBusy, setIsBusy] = useState(false)
  const start = () => {
    setStarts(starts + 1)
    setIsBusy(true)
  }
  return (
    <div ref={keepFocusWithin}>
      <TextButton>Other</TextButton>
      <TextButton disabled={isBusy} onClick={start}>
        Start {starts}
      </TextButton>
      {isBusy && <TextButton onClick={() => setIsBusy(false)}>Stop</TextButton>}
    </div>
  )
}

test('a button that is busy keeps the focus, and one that goes leaves it to its neighbour', async () => {
  show(<Work />)
  const start = page.getByRole('button', { name: /Start/ })
  await start.click()
  await userEvent.keyboard('{Enter}')
  await expect.element(start).toHaveFocus()
  await expect.element(start).toHaveTextContent('Start 1')
  await userEvent.keyboard('{Tab}{Enter}')
  // Stop goes with Other and Start both before it: place is 2 - 0.25 = 1.75, so Start, 0.75 away,
  // is tried before Other, 1.75 away.
  await expect.element(start).toHaveFocus()
  await expect.element(start).toBeEnabled()
})

test('an area can hold the focus only until it moves on, also after a turn to another window', () => {
  show(
    <section>
      <TextButton>Next</TextButton>
    </section>,
  )
  const area = document.querySelector('section')!
  focusArea(area)
  // The area is still the active element, so its blur listener must stay for the real move below.
  area.dispatchEvent(new FocusEvent('blur'))
  expect(document.activeElement).toBe(area)
  document.querySelector('button')!.focus()
  expect(area.hasAttribute('tabindex')).toBe(false)
})

test('of areas within each other the innermost keeps the focus, and has it back', async () => {
  show(
    <section>
      <TextButton>Back</TextButton>
      <main>
        <TextButton>Confirm</TextButton>
      </main>
    </section>,
  )
  const [outer, inner] = ['section', 'section main'].map(
    (area) => document.querySelector<HTMLElement>(area)!,
  ) as [HTMLElement, HTMLElement]
  const { restore, stop } = keepFocus(outer)
  onTestFinished(stop)
  onTestFinished(keepFocusWithin(inner)!)
  inner.querySelector('button')!.focus()
  inner.replaceChildren()
  // Both observers see the removal, but outer leaves it to inner; otherwise Back would get the
  // focus.
  await expect.poll(() => document.activeElement).toBe(inner)
  inner.blur()
  // The blur took the tabindex from inner, so restore has to go through focusArea to make it
  // focusable again.
  restore()
  expect(document.activeElement).toBe(inner)
})
