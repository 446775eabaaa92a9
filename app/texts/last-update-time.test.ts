/*
 * Checks the wording for the time since an update, from the future to years ago. One fixed `now`
 * serves for the dates and the call, so the time the test takes can't shift a result.
 */
import { expect, test } from 'vitest'
import { currentAppLocalizations } from './app-localizations.ts'
import { getLastUpdateTimeDesc } from './last-update-time.ts'

const now = Date.now()
const minutes = 60_000
const days = 24 * 60 * minutes

// Units are rounded down: 119 minutes are "1h ago". Passing `now` itself gives the date at zero
// milliseconds, which counts as unknown, as does a date 1e15 ms ahead, whereas five minutes ahead
// is still "Just now".
test.each([
  [-5 * minutes, 'Just now'],
  [0.75 * minutes, 'Just now'],
  [119 * minutes, '1h ago'],
  [2 * minutes, '2m ago'],
  [29 * days, '29d ago'],
  [364 * days, '12mo ago'],
  [400 * days, '1y ago'],
  [now, 'Unknown'],
  [-1e15, 'Unknown'],
])('says of %i ms ago "%s"', (passed, text) => {
  const date = new Date(now - passed)
  expect(getLastUpdateTimeDesc(date, now, currentAppLocalizations.value)).toBe(text)
})
