import { show, showToMinute } from '../common/date-time.ts'
import type { AppLocalizations } from '../texts/app-localizations.ts'

/** The time of the last update, such as "Today 09:05" or "2024-05-01 09:05". */
export function simpleUpdateTime(texts: AppLocalizations, time: Date): string {
  const [day, clock] = showToMinute(time).split(' ') as [string, string]
  return day === show(new Date()) ? texts.simpleTodayAt(clock) : `${day} ${clock}`
}
