/*
 * Checks the dock in a browser with mouse, keyboard and finger, and then `DockLens` alone by its
 * numbers. `Home` holds the selection and writes each reported index to `reported`, so a test can
 * compare what was reported with where the lens comes to rest.
 */
import { useState } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { finger } from '../../gestures/testing/finger.ts'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { show } from '../../testing/show.tsx'
import { DockLens } from './dock-lens.ts'
import { NavigationDock } from './navigation-dock.tsx'

let reported: number[]
beforeEach(() => {
  reported = []
})

/** An app that doesn't open its last page. */
function Home({ dir }: { dir?: string }) {
  const [page, setPage] = useState(0)
  const choose = (index: number) => {
    reported.push(index)
    // Index 3 is reported but refused, so the selection stays where it was.
    if (index < 3) setPage(index)
  }
  return (
    <div dir={dir} style={{ width: 390 }}>
      <NavigationDock
        destinations={['A', 'B', 'C', 'D'].map((label) => ({ label, glyph: Glyphs.copy }))}
        selectedIndex={page}
        onDestinationSelected={choose}
      />
    </div>
  )
}

const button = (index: number) => document.querySelectorAll('button')[index]!
const centreOf = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x: Math.round(x + width / 2), y: y + height / 2 }
}
/**
 * Polls, as the lens moves over time. A precision of -0.5 accepts less than about 1.6 pixels of
 * difference.
 */
const lensOn = (index: number) =>
  expect
    .poll(() => centreOf(document.querySelector('.flat-lens')!).x - centreOf(button(index)).x)
    .toBeCloseTo(0, -0.5)

test('a click reports once, and only another item; the lens returns from one that is refused', async () => {
  show(<Home />)
  // Item 0 is selected from the start and the second click on 2 repeats the selection, so only 2
  // and 3 are reported.
  for (const index of [0, 2, 2, 3]) await userEvent.click(button(index))
  expect(reported).toEqual([2, 3])
  await userEvent.unhover(button(3))
  await lensOn(2)
  button(1).focus()
  await userEvent.keyboard('{Enter}')
  expect(reported).toEqual([2, 3, 1])
  await lensOn(1)
})

test.each(['ltr', 'rtl'])('a finger slides it, from just beside the dock (%s)', async (dir) => {
  show(<Home dir={dir} />)
  await userEvent.click(document.querySelector('main')!, { position: { x: 1, y: 1 } })
  const vibrate = vi.spyOn(navigator, 'vibrate')
  onTestFinished(() => vibrate.mockRestore())
  const below = document.querySelector('.pane')!.getBoundingClientRect().bottom + 6
  await finger.draw({ ...centreOf(button(0)), y: below }, centreOf(button(2)))
  expect(reported).toEqual([])
  await finger.lift()
  await expect.poll(() => reported).toEqual([2])
  expect(vibrate).toHaveBeenCalledTimes(2)
  await lensOn(2)
})

test.each([
  { velocity: 0, counts: true, chosen: 1 },
  { velocity: 24, counts: true, chosen: 2 },
  { velocity: -24, counts: true, chosen: 0 },
  { velocity: 24, counts: false, chosen: undefined },
])('a flick of $velocity that counts: $counts chooses $chosen', ({ velocity, counts, chosen }) => {
  // The lens rests on 3 and is pressed at 1. Without speed 1.3 goes to the nearest item, 1, and a
  // press that doesn't count goes back to 3.
  const lens = new DockLens(4, 3)
  lens.press(1)
  lens.slide(1.3)
  lens.fling(velocity)
  expect(lens.release(counts)).toBe(chosen)
  expect(lens.position.end).toBe(chosen ?? 3)
})

test('a mouse makes the lens lean on its own item, and never moves it to another', () => {
  const lens = new DockLens(4, 1)
  lens.hover(1.4)
  expect(lens.position.end).toBeCloseTo(1.08)
  lens.hover(2.75)
  // The pointer is 0.25 before item 3. The highlight follows by a fifth of that, to 2.95, and the
  // item leans by a tenth, -0.025.
  expect([lens.position.end, lens.highlight.end]).toEqual([1, 2.95])
  expect(lens.leans.map(({ end }) => end)).toEqual([0, 0, 0, -0.025])
})
