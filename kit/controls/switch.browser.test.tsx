/*
 * Drives a real switch with clicks, keys, drags and a held mouse, and checks both what it asks of
 * its owner and what it then shows. `showSwitch` puts it under an owner that keeps the value and
 * passes each requested one to the shared mock `wanted`. That mock is cleared before each test, so
 * exact lists of calls can be compared.
 */
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { mouse } from '../gestures/testing/mouse.ts'
import { ListRow } from '../lists/list-row.tsx'
import { frames } from '../testing/frames.ts'
import { show } from '../testing/show.tsx'
import { Switch } from './switch.tsx'

const wanted = vi.fn<(value: boolean) => void>()
beforeEach(() => {
  wanted.mockClear()
})

/** Shows a switch whose owner accepts each change, or with `takes: false` none. */
function showSwitch({ takes = true, dir = 'ltr', disabled = false } = {}) {
  const Owner = () => {
    const [value, setValue] = useState(false)
    const change = (next: boolean) => {
      // Recorded before the owner decides, so a refused change counts as a request too.
      wanted(next)
      if (takes) setValue(next)
    }
    return (
      <div dir={dir}>
        <Switch aria-label="Dark mode" value={value} onChange={change} disabled={disabled} />
      </div>
    )
  }
  show(<Owner />)
  return page.getByRole('switch')
}

test('a tap, the space bar and Enter flip it once', async () => {
  const control = showSwitch()
  await userEvent.click(control)
  await expect.element(control).toBeChecked()
  await userEvent.keyboard(' ')
  await expect.element(control).not.toBeChecked()
  await userEvent.keyboard('{Enter}')
  await expect.element(control).toBeChecked()
  // The exact list would also reveal a key or a tap that flips the switch twice.
  expect(wanted.mock.calls).toEqual([[true], [false], [true]])
})

// The first 4 pixels or so only start a drag, and the thumb travels 20. Of 17 pixels about 13
// remain, and 13 / 20 = 0.65 passes the middle. Of 11 about 7 remain, and 0.35 does not. From
// right to left the distance is negated, so -17 counts like 17.
test.each([
  { way: 'far enough', by: 17, calls: [[true]] },
  { way: 'too short', by: 11, calls: [] },
  { way: 'beyond its end', by: -25, calls: [] },
  { way: 'where text runs from right to left', by: -17, dir: 'rtl', calls: [[true]] },
])('a drag $way decides by where it ends', async ({ by, dir, calls }) => {
  const control = showSwitch({ dir })
  await userEvent.dragAndDrop(control, control, {
    sourcePosition: { x: 26, y: 16 },
    targetPosition: { x: 26 + by, y: 16 },
    steps: 30,
  })
  expect(wanted.mock.calls).toEqual(calls)
})

test('the thumb returns when the owner does not take the new value', async () => {
  const control = showSwitch({ takes: false })
  await userEvent.dragAndDrop(control, control, {
    sourcePosition: { x: 16, y: 16 },
    targetPosition: { x: 40, y: 16 },
    steps: 10,
  })
  expect(wanted).toHaveBeenCalledExactlyOnceWith(true)
  await expect.element(control).not.toBeChecked()
  const travel = () => getComputedStyle(control.element()).getPropertyValue('--travel')
  // The drag's end removes the inline `--travel`, and the style sheet may take a moment to bring
  // the thumb back, hence the poll.
  await expect.poll(travel).toBe('0')
})

test('its track stands out from its row also while that is pressed', async () => {
  show(<ListRow title="Dark mode" control={<Switch value={false} onChange={wanted} />} />)
  const track = page.getByRole('switch').element()
  const colour = () => getComputedStyle(track).backgroundColor
  // Read before the press, because `getComputedStyle` is live and keeps no earlier colour.
  const atRest = colour()
  await mouse.press(50, 20)
  await frames(2)
  expect(colour()).not.toBe(atRest)
  await mouse.lift()
})

test.each([
  { press: 'that began beside it', from: -100, disabled: false },
  { press: 'on one that is disabled', from: 40, disabled: true },
])('a press $press moves no thumb', async ({ from, disabled }) => {
  const input = showSwitch({ dir: 'rtl', disabled }).element()
  const { x, y } = input.getBoundingClientRect()
  await mouse.press(x + from, y + 16)
  // Leftwards is towards on here, as the text runs from right to left. A drag wrongly begun would
  // start at 35 and reach the far end at 5.
  for (const place of [45, 35, 5]) await mouse.moveTo(x + place, y + 16)
  // Read while the button is still down, since lifting it would clear the place that a drag had
  // set.
  const travel = getComputedStyle(input).getPropertyValue('--travel')
  await mouse.lift()
  expect([travel, wanted.mock.calls]).toEqual(['0', []])
})
