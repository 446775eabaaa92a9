/*
 * Samples the search's animations as plain functions of time, so no frames or browser are needed.
 * Both tests share one opening that starts from the closed rest state, and `near` builds their
 * tolerant expectations.
 */
import { expect, it } from 'vitest'
import { closedFrame, openFrame, type SearchFrame } from './frames.ts'
import { moveAfter, restingMove } from './move.ts'

const opening = moveAfter(restingMove(false), 0, 'opening')

it('lets a resting pill wait while the title fades, and ends exactly open once it has swung out', () => {
  expect(opening.at(0.04)).toMatchObject({ growth: 0, title: 0.5 })
  // The timed part lasts 0.29 s, but the spring waits 0.05 s and has then run for only 0.24 s, too
  // short to settle.
  expect(opening.isDoneAt(0.29)).toBe(false)
  expect(opening.at(2)).toBe(openFrame)
})

it.each(['group', 'morph', 'droplet', 'pinch'] as const)(
  'a %s return takes over an opening without a jump, and ends without one',
  (way) => {
    const closing = moveAfter(opening, 0.1, way)
    // A button that drops back begins small, while it can't be seen.
    expect(closing.at(0)).toEqual(near(opening.at(0.1), 'glide', 'squash'))
    expect(closing.growthVelocityAt(0)).toBeCloseTo(opening.growthVelocityAt(0.1))

    // Finds the last moment before the end in steps of 1 ms. Once done, `at` returns the end frame
    // itself, which would hide a jump.
    let last = 0
    while (!closing.isDoneAt(last + 0.001)) last += 0.001
    expect(closing.at(last)).toEqual(near(closedFrame, 'pillGlyph', 'sideScale'))
  },
)

function near(frame: SearchFrame, ...unseen: string[]) {
  // A precision of 1 accepts differences below 0.05. Unseen channels need only be numbers.
  const matchers = Object.entries(frame).map(([channel, value]) => [
    channel,
    unseen.includes(channel) ? expect.any(Number) : expect.closeTo(value, 1),
  ])
  return Object.fromEntries(matchers)
}
