/*
 * Checks `placePopup` with a popup of 200 by 300 pixels, then with one that grows.
 */
import { expect, test } from 'vitest'
import { placePopup } from './placement.ts'

const area = { left: 0, top: 24, right: 400, bottom: 800 }
const at = (left: number, top: number, side = 0) => ({
  left,
  top,
  right: left + side,
  bottom: top + side,
})

// In this area the right edge is kept within 216 to 384, and the top within 40 to 484, or from 24
// over an anchor. So the anchor at (0, 700) asks for [40, 692] and gets [216, 484].
test.each([
  ['over a button', { placement: 'overAnchorEnd', anchor: at(300, 100, 40) }, [340, 92]],
  ['from its start', { placement: 'overAnchorStart', anchor: at(20, 100, 40) }, [220, 92]],
  ['up to the status bar', { placement: 'overAnchorEnd', anchor: at(360, 28, 40) }, [384, 24]],
  ['clear of two edges', { placement: 'overAnchorEnd', anchor: at(0, 700, 40) }, [216, 484]],
  ['below a high point', { placement: 'belowPoint', anchor: at(50, 28) }, [250, 40]],
  ['above a low point', { placement: 'belowPoint', anchor: at(50, 700) }, [250, 400]],
  [
    'above what it avoids',
    { placement: 'belowPoint', anchor: at(50, 410), avoid: at(0, 400, 20) },
    [250, 92],
  ],
] as const)('a popup lies %s', (_, place, [right, top]) => {
  expect(placePopup({ ...place, area }, { width: 200, height: 300 })).toEqual({ right, top })
})

test('one that grows keeps its top right corner', () => {
  const place = { placement: 'overAnchorStart', anchor: at(100, 100, 40), area } as const
  const pinned = placePopup(place, { width: 200, height: 300 })
  // The corner stays at right 300, top 92. Without `pinned`, the wider popup would start from the
  // anchor's left edge again and end at 360.
  expect(placePopup(place, { width: 260, height: 400 }, pinned)).toEqual(pinned)
})
