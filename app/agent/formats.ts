import { show, showToMinute } from '../common/date-time.ts'
import { formatCount } from '../common/text.ts'

// These formats are the same in every language.

/** Formats cents as "¥1,234.56". `signed` adds a plus unless the amount is negative. */
export function agentCny(cents: bigint, { signed = false } = {}): string {
  if (cents < 0n) return `−¥${hundredths(-cents)}`
  return `${signed ? '+' : ''}¥${hundredths(cents)}`
}

/** Formats hundredths of a USDT without the unit. */
export const agentUsdt = (cents: bigint): string => hundredths(cents < 0n ? 0n : cents)

function hundredths(cents: bigint): string {
  const whole = String(cents / 100n).replace(/\B(?=(\d{3})+$)/g, ',')
  return `${whole}.${String(cents % 100n).padStart(2, '0')}`
}

export const agentDate = show

export const agentDateTime = showToMinute

/** Formats a level as "L2". */
export const agentLevel = (level: number): string => `L${formatCount(level)}`

/** Formats a rate with up to two decimals, such as "12.5%". An implausible rate becomes a dash. */
export const agentRate = (percent: number): string =>
  isPlausibleRate(percent) ? `${Number(percent.toFixed(2))}%` : '—'

/** Whether a commission at this rate is below a million times the price. */
export const isPlausibleRate = (percent: number): boolean => Math.abs(percent) < 1e8
