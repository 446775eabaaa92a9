import { cdp } from 'vitest/browser'
import type { Offset } from '../../common/geometry.ts'

/** A real finger on the screen of the test, whose places are pixels from the top left of the page. */
export const finger = {
  press: (x: number, y: number) => touch('touchStart', { x, y }),
  moveTo: (x: number, y: number) => touch('touchMove', { x, y }),
  lift: () => touch('touchEnd'),
  draw: (from: Offset, to: Offset): Promise<void> => drawWith(finger, from, to),
}

/** Draws a line in a few steps, and rests at its end, so that nothing is thrown. */
export async function drawWith(
  pointer: Record<'press' | 'moveTo', (x: number, y: number) => Promise<void>>,
  from: Offset,
  to: Offset,
): Promise<void> {
  const steps = 8
  await pointer.press(from.x, from.y)
  for (let step = 1; step <= steps; step++) {
    const share = step / steps
    await pointer.moveTo(from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share)
  }
  await new Promise((resolve) => setTimeout(resolve, 150))
}

async function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', point?: Offset): Promise<void> {
  const { left = 0, top = 0 } = window.frameElement?.getBoundingClientRect() ?? {}
  const touchPoints = point ? [{ x: left + point.x, y: top + point.y }] : []
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints })
}
