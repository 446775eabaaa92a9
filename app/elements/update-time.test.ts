/*
 * Checks the text of an update time against a fixed clock, just after midnight.
 */
import { expect, it } from 'vitest'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { simpleUpdateTime } from './update-time.ts'

it('names the day of a time, unless that is today by the local clock', () => {
  fakeTimers({ now: new Date(2024, 4, 2, 0, 10) })
  // The times are 5 and 11 minutes old, so only the calendar day can tell them apart. Month 4 is
  // May.
  const times = [new Date(2024, 4, 2, 0, 5), new Date(2024, 4, 1, 23, 59)]
  expect(times.map((time) => simpleUpdateTime(currentAppLocalizations.value, time))).toEqual([
    'Today 00:05',
    '2024-05-01 23:59',
  ])
})
