/*
 * Drives the service clock with faked time. `Date` stands for the machine's clock, which can be
 * set at will, while `performance.now()` only moves on as timers advance. The clock's state lives
 * in its module and outlasts a test, so an answer telling the start time is fed in before each
 * one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import { isOver, serviceNow, setServiceClock } from './service-clock.ts'

const hour = 3_600_000
const start = Date.parse('2026-05-01T12:00:00Z')
const header = (time: number) => new Date(time).toUTCString()

beforeEach(() => {
  fakeTimers({ now: start, toFake: ['Date', 'performance'] })
  setServiceClock(header(start), performance.now())
})
afterEach(() => void vi.useRealTimers())

test('goes on by the service’s time, wherever this machine’s clock is set', () => {
  for (const shift of [8 * hour, -8 * hour]) {
    vi.setSystemTime(start + shift)
    expect(serviceNow()).toBe(start)
    setServiceClock(header(start), performance.now())
    expect(serviceNow()).toBe(start)
  }
  vi.advanceTimersByTime(5000)
  // A time counts as over at its very millisecond, not just after it.
  expect([start + 4999, start + 5000, start + 5001].map((time) => isOver(new Date(time)))).toEqual([
    true,
    true,
    false,
  ])
})

test('runs evenly between answers that agree with it, and follows one that doesn’t', () => {
  // The time passed adds up to 400, 1100 and 2000 ms. Each sum lies within the second that the
  // header tells, such as 1000 to 2000 for 1100, so the clock is left alone.
  for (const [passed, told] of [
    [400, 0],
    [700, 1000],
    [900, 2000],
  ] as const) {
    const before = serviceNow()
    vi.advanceTimersByTime(passed)
    setServiceClock(header(start + told), performance.now())
    expect(serviceNow(), `${told}`).toBe(before + passed)
  }
  // Half an hour off is below the limit of an hour, so a single answer is enough.
  const corrected = start + hour / 2
  setServiceClock(header(corrected), performance.now())
  expect(serviceNow()).toBe(corrected)
  const sentAt = performance.now()
  vi.advanceTimersByTime(3000)
  setServiceClock(header(corrected), sentAt)
  setServiceClock('nonsense', sentAt)
  setServiceClock(undefined, sentAt)
  expect(serviceNow(), 'a slow answer').toBe(corrected + 3000)
})

// As after the machine has slept, when `performance.now()` may have stood still.
test('leaps by hours once a later answer agrees', () => {
  /** An answer that took a second. Returns how many hours the clock is ahead then. */
  const hear = (hoursAhead: number, sentAt = performance.now()) => {
    vi.advanceTimersByTime(1000)
    setServiceClock(header(Date.now() + hoursAhead * hour), sentAt)
    return Math.round((serviceNow() - Date.now()) / hour)
  }
  const before = performance.now()
  expect([hear(8), hear(0), hear(8)], 'one wrong answer, twice').toEqual([0, 0, 0])
  expect([hear(-8), hear(30)], 'answers that differ').toEqual([0, 0])
  // It agrees with the doubted 30 hours, but was sent before they were told, so it doesn't confirm
  // them.
  expect(hear(30, before), 'a request that was under way').toBe(0)
  expect([hear(30), hear(0), hear(0)]).toEqual([30, 30, 0])
})
