/*
 * Checks how moments are parsed, stored and shown, what happens to times outside the years 0 to
 * 9999, and when an update is due.
 */
import { expect, test } from 'vitest'
import { dateTime, isDue, isPlausible, seconds, show, showFull, showToMinute } from './date-time.ts'

test('shows and stores a moment by the local clock', () => {
  // Months count from 0, so 4 is May.
  const date = new Date(2024, 4, 1, 13, 45, 9, 7)
  expect(show(date)).toBe('2024-05-01')
  expect(showFull(date)).toBe('2024-05-01 13:45:09')
  expect(dateTime.toJson(date)).toBe('2024-05-01T13:45:09.007')
  expect(dateTime.fromJson('2024-05-01T13:45:09.007')).toEqual(date)
  expect(dateTime.fromJson(date.toISOString())).toEqual(date)
  expect(() => dateTime.fromJson('line 1')).toThrow('expected a date and time')
})

test.each([
  ['in milliseconds', 1_700_000_000_000],
  ['in microseconds', 1_700_000_000_000_000],
  ['beyond all dates', 1e308],
  ['before all dates', -9e12],
])('a time %s is none to show, but has its place among the others', (_, odd) => {
  // The last three are clamped to a day inside the range of `Date`; otherwise they would be
  // invalid dates, which compare as false with everything.
  const date = seconds.fromJson(odd)
  expect([show, showFull, showToMinute].map((form) => form(date))).toEqual(['—', '—', '—'])
  expect([isPlausible(date), date > new Date()]).toEqual([false, odd > 0])
})

test('the last moment of 9999 has a date everywhere', () => {
  const never = seconds.fromJson(253_402_300_799)
  // Eight hours ahead it is already the year 10000, so the UTC time is shown instead. One hour
  // behind still fits and is shifted.
  expect(showToMinute(never, 8 * 60)).toBe('9999-12-31 23:59')
  expect(showToMinute(never, -60)).toBe('9999-12-31 22:59')
})

test('renews what has grown old, also after the clock was wrong', () => {
  const hour = 3_600_000
  const isDueAfter = (hours: number) => isDue(new Date(Date.now() - hours * hour), 24 * hour)
  // Negative hours put the last update in the future.
  expect([23, 25, -1, -25].map(isDueAfter)).toEqual([false, true, true, true])
  expect(isDue(null, hour)).toBe(true)
})
