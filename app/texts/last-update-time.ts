import { day, hour, isPlausible, minute } from '../common/date-time.ts'
import type { AppLocalizations } from './app-localizations.ts'

/** Formats how long ago a date was. `now` must come from the same clock. A date in 1970 counts as unknown. */
export function getLastUpdateTimeDesc(date: Date, now: number, texts: AppLocalizations): string {
  if (date.getFullYear() <= 1970 || !isPlausible(date)) return texts.unknown
  const passed = now - date.getTime()
  if (passed >= 365 * day) return texts.yearsAgoShort(Math.floor(passed / (365 * day)))
  if (passed >= 30 * day) return texts.monthsAgoShort(Math.floor(passed / (30 * day)))
  if (passed >= day) return texts.daysAgoShort(Math.floor(passed / day))
  if (passed >= hour) return texts.hoursAgoShort(Math.floor(passed / hour))
  if (passed >= minute) return texts.minutesAgoShort(Math.floor(passed / minute))
  return texts.justNow
}
