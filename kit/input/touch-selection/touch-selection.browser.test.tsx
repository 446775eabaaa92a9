/*
 * Drives the selection handles in a real browser. `restOn` selects a part of the text and sends
 * the event of a long press; `drag` then moves one handle by a number of letters and waits until
 * loupe and menu have taken turns. Drags build on each other: each starts from the selection that
 * the last one left.
 */
import { type ReactNode, useState } from 'react'
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { BannerQueue } from '../../banners/banner-queue.ts'
import { finger } from '../../gestures/testing/finger.ts'
import { show } from '../../testing/show.tsx'
import { defaultTheme } from '../../theme/theme-data.ts'
import { SelectableText } from '../selectable-text.tsx'
import { TextField } from '../text-field.tsx'
import { TextMenuHost } from '../text-menu/host.tsx'

const words = 'one two three four'

function Field() {
  const [value, setValue] = useState(words)
  return <TextField value={value} onChange={setValue} style={{ font: 'inherit' }} />
}

/** Selects as a long press does. Every letter is 12 pixels wide. */
function restOn(content: ReactNode, start: number, end: number) {
  show(
    <div style={{ padding: '140px 20px' }}>
      <style>{'input, .selectable-text { font: 20px monospace !important }'}</style>
      {content}
      <TextMenuHost banners={new BannerQueue()} />
    </div>,
    { ...defaultTheme(), platform: 'android' },
  )
  const text = document.querySelector<HTMLElement>('input, .selectable-text')!
  // The text of an input isn't in a child node that the page's selection could be set to, so it
  // needs its own method.
  if (text instanceof HTMLInputElement) text.setSelectionRange(start, end)
  else getSelection()!.setBaseAndExtent(text.firstChild!, start, text.firstChild!, end)
  const touch = { bubbles: true, cancelable: true, pointerType: 'touch' }
  text.dispatchEvent(new PointerEvent('contextmenu', touch))
}

const count = (selector: string) => document.querySelectorAll(selector).length

async function drag(end: string, letters: number) {
  const handle = () => document.querySelector(`.selection-handle[data-end=${end}]`)
  await expect.poll(handle).not.toBe(null)
  const { left, top } = handle()!.getBoundingClientRect()
  // The point of the grip doesn't matter for the result: only the finger's way from there is added
  // to the place of the line.
  const [x, y] = [left + 24, top + 20]
  await finger.draw({ x, y }, { x: x + 12 * letters, y })
  await expect.poll(() => [count('.text-loupe'), count('.edit-menu')]).toEqual([1, 0])
  await finger.lift()
  // The menu returns as the finger lifts, but the loupe first has to shrink, so this polls until
  // it is gone.
  await expect.poll(() => [count('.text-loupe'), count('.edit-menu')]).toEqual([0, 1])
}

test.each([
  ['a field', <Field key="field" />],
  ['a text', <SelectableText key="text">{words}</SelectableText>],
])(
  'the handles in %s move its selection under a loupe, and don’t pass each other',
  async (_, text) => {
    // The selection runs from 4 to 7. Its end moves by 6 to 13, then its start by 4 back to 0. The
    // last drag would take the start to 16, beyond the end, so it stops at 12 and one letter is
    // left.
    restOn(text, 4, 7)
    await drag('end', 6)
    expect(getSelection()!.toString()).toBe('two three')
    await drag('start', -4)
    expect(getSelection()!.toString()).toBe('one two three')
    await drag('start', 16)
    expect(getSelection()!.toString()).toBe('e')
  },
)

test('the handles stand at the selection also in a sheet that is drawn smaller', async () => {
  restOn(
    <div style={{ scale: '0.5' }}>
      <Field />
    </div>,
    4,
    13,
  )
  await expect.poll(() => count('.selection-handle')).toBe(2)
  const [start, end] = document.querySelectorAll('.selection-handle')
  // From 4 to 13 are nine letters, each 6 pixels wide at half the scale: 54 pixels.
  expect(end!.getBoundingClientRect().x - start!.getBoundingClientRect().x).toBeCloseTo(9 * 6, 0)
})

test('a caret can be dragged too, and writing ends it all', async () => {
  // The caret goes from 3 to 7, right behind “two”, where the exclamation mark is then written.
  restOn(<Field />, 3, 3)
  await drag('caret', 4)
  await userEvent.keyboard('!')
  await expect.element(page.getByRole('textbox')).toHaveValue('one two! three four')
  await expect.poll(() => count('.selection-handle, .edit-menu')).toBe(0)
})
