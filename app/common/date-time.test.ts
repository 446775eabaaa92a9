import { expect, test } from 'vitest'
import { dateTime, isDue, show, showFull } from './date-time.ts'

test('shows and stores a moment by the local clock', () => {
  const date = new Date(2024, 4, 1, 13, 45, 9, 7)
  expect(show(date)).toBe('2024-05-01')
  expect(showFull(date)).toBe('2024-05-01 13:45:09')
  expect(dateTime.toJson(date)).toBe('2024-05-01T13:45:09.007')
  expect(dateTime.fromJson('2024-05-01T13:45:09.007')).toEqual(date)
  expect(dateTime.fromJson(date.toISOString())).toEqual(date)
  expect(() => dateTime.fromJson('line 1')).toThrow('expected a date and time')
})

test('renews what has grown old, also after the clock was wrong', () => {
  const hour = 3_600_000
  const isDueAfter = (hours: number) => isDue(new Date(Date.now() - hours * hour), 24 * hour)
  expect([23, 25, -1, -25].map(isDueAfter)).toEqual([false, true, false, true])
  expect(isDue(null, hour)).toBe(true)
})
