import { show, showToMinute } from '../common/date-time.ts'
import { digits } from '../common/text.ts'

// The same in every language.

/** "¥1,234.56". With `signed`, a plus stands before what is not negative. */
export function agentCny(cents: bigint, { signed = false } = {}): string {
  if (cents < 0n) return `−¥${hundredths(-cents)}`
  return `${signed ? '+' : ''}¥${hundredths(cents)}`
}

/** Without a unit. */
export const agentUsdt = (cents: bigint): string => hundredths(cents < 0n ? 0n : cents)

function hundredths(cents: bigint): string {
  const whole = String(cents / 100n).replace(/\B(?=(\d{3})+$)/g, ',')
  return `${whole}.${String(cents % 100n).padStart(2, '0')}`
}

export const agentDate = show

export const agentDateTime = showToMinute

/** "L2", the second level. */
export const agentLevel = (level: number): string => `L${digits(level)}`

/** "12%", "12.5%": with two decimals at most. A dash for a rate that makes no sense. */
export const agentRate = (percent: number): string =>
  isPlausibleRate(percent) ? `${Number(percent.toFixed(2))}%` : '—'

/** Nobody earns a million times what was paid. */
export const isPlausibleRate = (percent: number): boolean => Math.abs(percent) < 1e8
