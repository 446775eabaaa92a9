import type { AppLocalizations } from '../texts/app-localizations.ts'

/** "45 days", and "2 months" for what are whole months of 30 days. */
export function inviteDuration(texts: AppLocalizations, days: number): string {
  return isMonths(days) ? texts.inviteMonths(days / 30) : texts.inviteDays(days)
}

/** The same in two pieces. */
export function inviteDurationParts(texts: AppLocalizations, days: number) {
  return isMonths(days)
    ? { count: days / 30, unit: texts.inviteMonthsUnit(days / 30) }
    : { count: days, unit: texts.inviteDaysUnit(days) }
}

const isMonths = (days: number) => days >= 30 && days % 30 === 0
