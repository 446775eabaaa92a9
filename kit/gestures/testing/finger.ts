import { cdp } from 'vitest/browser'
import type { Offset } from '../../common/geometry.ts'
import { drawWith, inTab, timestampOf } from './hand.ts'

/** Sends real touch events to the test's page. Positions are pixels from its top left corner. */
export const finger = {
  press: (x: number, y: number) => touch('touchStart', { x, y }),
  moveTo: (x: number, y: number) => touch('touchMove', { x, y }),
  lift: () => touch('touchEnd'),
  draw: (from: Offset, to: Offset): Promise<void> => drawWith(finger, from, to),
}

async function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', point?: Offset): Promise<void> {
  await cdp().send('Input.dispatchTouchEvent', {
    type,
    touchPoints: point ? [inTab(point)] : [],
    timestamp: timestampOf(type === 'touchStart'),
  })
}
