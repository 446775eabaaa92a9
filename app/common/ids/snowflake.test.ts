/*
 * Holds the clock still, then sets it back, to check that ids keep rising.
 */
import { expect, test, vi } from 'vitest'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { Snowflake } from './snowflake.ts'

const start = Date.UTC(2024, 0, 1)

test('gives each id once, also where a millisecond has no more and when the clock is set back', () => {
  fakeTimers({ now: start + 1, toFake: ['Date'] })
  const snowflake = new Snowflake()
  const ids = Array.from({ length: 4096 }, () => snowflake.id)
  // One millisecond is shifted by 22 bits; 4096 is worker 1 shifted by 12.
  expect(ids.at(0)).toBe((1n << 22n) + 4096n)
  expect(ids.at(-1)).toBe((1n << 22n) + 4096n + 4095n)
  // The sequence is used up, so the next millisecond is borrowed.
  expect(snowflake.id).toBe((2n << 22n) + 4096n)

  vi.setSystemTime(start - 3)
  expect(snowflake.id).toBe((2n << 22n) + 4096n + 1n)
})
