import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Switch } from './switch.tsx'

const wanted = vi.fn<(value: boolean) => void>()
beforeEach(() => {
  wanted.mockClear()
})

/** An owner that takes what is wanted, or doesn't. */
function show({ takes = true, dir = 'ltr' } = {}) {
  const Owner = () => {
    const [value, setValue] = useState(false)
    const change = (next: boolean) => {
      wanted(next)
      if (takes) setValue(next)
    }
    return <Switch aria-label="Dark mode" value={value} onChange={change} />
  }
  const place = document.body.appendChild(document.createElement('div'))
  place.dir = dir
  const root = createRoot(place)
  onTestFinished(() => {
    root.unmount()
    place.remove()
  })
  root.render(<Owner />)
  return page.getByRole('switch')
}

test('a tap and the space bar flip it once', async () => {
  const control = show()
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
  const control = show({ dir })
  await expect.element(control).toBeVisible()
  await userEvent.dragAndDrop(control, control, {
    sourcePosition: { x: 26, y: 16 },
    targetPosition: { x: 26 + by, y: 16 },
    steps: 30,
  })
  expect(wanted.mock.calls).toEqual(calls)
})

test('the thumb returns when the owner does not take the new value', async () => {
  const control = show({ takes: false })
  await userEvent.dragAndDrop(control, control, {
    sourcePosition: { x: 16, y: 16 },
    targetPosition: { x: 40, y: 16 },
    steps: 10,
  })
  expect(wanted).toHaveBeenCalledExactlyOnceWith(true)
  await expect.element(control).not.toBeChecked()
  await vi.waitFor(() =>
    expect(getComputedStyle(control.element()).getPropertyValue('--travel')).toBe('0'),
  )
})
