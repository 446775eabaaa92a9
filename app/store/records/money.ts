import { integer, UnreadableError } from '../../common/records/kind.ts'

/** An amount in hundredths of a yuan. Reading throws above `Number.MAX_SAFE_INTEGER`. */
export const cents = integer.through(
  (amount) => {
    if (!Number.isSafeInteger(amount)) throw new UnreadableError('an amount')
    return amount
  },
  (amount) => amount,
)

/** Formats an amount such as "¥20.00". Sums above `Number.MAX_SAFE_INTEGER` become a dash. */
export function formatStoreOrderPrice(amount: number): string {
  if (!Number.isSafeInteger(amount)) return '—'
  const digits = String(Math.abs(amount)).padStart(3, '0')
  return `¥${amount < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

/** Formats a price without ".00": "¥20", but "¥19.90". */
export const formatPlatformPrice = (amount: number): string =>
  formatStoreOrderPrice(amount).replace(/\.00$/, '')

/** Rounds to the nearest cent, and halves away from zero, like the functions below. */
export const roundCents = (amount: number): number =>
  amount < 0 ? 0 - Math.round(-amount) : Math.round(amount)

/** Divides an amount into equal shares, and returns one. */
export const shareOf = (amount: number, shares: number): number =>
  divide(BigInt(amount), BigInt(shares))

/** Computes with integers, since with floats, 4.1 % of 1500 is just below 61.5. */
export function percentOf(amount: number, percent: number): number {
  const [mantissa = '', exponent] = percent.toExponential().split('e')
  const [whole = '', fraction = ''] = mantissa.split('.')
  const product = BigInt(amount) * BigInt(whole + fraction)
  const power = BigInt(Number(exponent) - fraction.length - 2)
  return power < 0n ? divide(product, 10n ** -power) : Number(product * 10n ** power)
}

function divide(dividend: bigint, divisor: bigint): number {
  const half = dividend < 0n ? -divisor : divisor
  return Number((2n * dividend + half) / (2n * divisor))
}
