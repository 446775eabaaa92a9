/*
 * Checks the two ends of `openingAt` and `returnAt`, where the morph must match the anchor or the
 * card, and the handover from one to the other.
 */
import { expect, test } from 'vitest'
import type { Blob } from './blob.ts'
import { openingAt, openSeconds, returnAt, returnSeconds } from './morph-frames.ts'

/**
 * `x` and `y` are centres: the card spans 0 to 200 across and 0 to 240 down, with the anchor in
 * its top right corner.
 */
const anchor = { x: 170, y: 30, width: 60, height: 44 }
const card = { x: 100, y: 120, width: 200, height: 240 }
const source = { blob: anchor, hasPicture: true }

function expectAlike(blob: Blob | undefined, other: Blob | undefined) {
  for (const part of ['x', 'y', 'width', 'height'] as const) {
    expect(blob![part], part).toBeCloseTo(other![part], 0)
  }
}

test('it begins and ends as the anchor, and is the card between', () => {
  for (const frame of [openingAt(0, source, card), returnAt(returnSeconds, anchor, card)]) {
    expectAlike(frame.drop, anchor)
    expect([frame.picture.opacity, frame.content.opacity, frame.growth]).toEqual([1, 0, 0])
    // The card starts as a blob about 0.41 × 44 = 18 pixels high, so the drop hides it.
    expect(frame.card.height).toBeLessThan(anchor.height)
  }
  for (const frame of [openingAt(openSeconds, source, card), returnAt(0, anchor, card)]) {
    expectAlike(frame.card, card)
    // Allows a difference of about 1.6 pixels, as the spring of the corners hasn't quite settled
    // when the opening ends.
    expect(frame.radius).toBeCloseTo(24, -0.5)
  }
})

test('an opening that is cut short turns back from where it is', () => {
  const cutShort = openingAt(0.15, source, card)
  const turning = returnAt(0, anchor, card, cutShort)
  expectAlike(turning.card, cutShort.card)
  expectAlike(turning.drop, cutShort.drop)
  expect([turning.radius, turning.content.opacity]).toEqual([cutShort.radius, cutShort.growth])
})
