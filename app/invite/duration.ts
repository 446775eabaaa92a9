import type { AppLocalizations } from '../texts/app-localizations.ts'

/** Formats a duration: "2 months" for multiples of 30 days, otherwise "45 days". */
export function inviteDuration(texts: AppLocalizations, days: number): string {
  return isMonths(days) ? texts.inviteMonths(days / 30) : texts.inviteDays(days)
}

/** Formats a duration like `inviteDuration`, with number and unit separate. */
export function inviteDurationParts(texts: AppLocalizations, days: number) {
  return isMonths(days)
    ? { count: days / 30, unit: texts.inviteMonthsUnit(days / 30) }
    : { count: days, unit: texts.inviteDaysUnit(days) }
}

const isMonths = (days: number) => days >= 30 && days % 30 === 0
