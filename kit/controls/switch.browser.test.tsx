import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../testing/show.tsx'
import { Switch } from './switch.tsx'

const wanted = vi.fn<(value: boolean) => void>()
beforeEach(() => {
  wanted.mockClear()
})

/** An owner that takes what is wanted, or doesn't. */
function showSwitch({ takes = true, dir = 'ltr' } = {}) {
  const Owner = () => {
    const [value, setValue] = useState(false)
    const change = (next: boolean) => {
      wanted(next)
      if (takes) setValue(next)
    }
    return (
      <div dir={dir}>
        <Switch aria-label="Dark mode" value={value} onChange={change} />
      </div>
    )
  }
  show(<Owner />)
  return page.getByRole('switch')
}

test('a tap and the space bar flip it once', async () => {
  const control = showSwitch()
  await userEvent.click(control)
  await expect.element(control).toBeChecked()
  await userEvent.keyboard(' ')
  await expect.element(control).not.toBeChecked()
  expect(wanted.mock.calls).toEqual([[true], [false]])
})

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
  await expect.poll(travel).toBe('0')
})
