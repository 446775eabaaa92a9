import { integer, UnreadableError } from '../../common/records/kind.ts'

/** An amount in hundredths of a yuan. One too large to be counted exactly is not read at all. */
export const cents = integer.through(
  (amount) => {
    if (!Number.isSafeInteger(amount)) throw new UnreadableError('an amount')
    return amount
  },
  (amount) => amount,
)

/** As on a bill: "¥20.00". A dash for what was reckoned up to more than can be counted exactly. */
export function formatStoreOrderPrice(amount: number): string {
  if (!Number.isSafeInteger(amount)) return '—'
  const digits = String(Math.abs(amount)).padStart(3, '0')
  return `¥${amount < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

/** As on a price tag: "¥20", but "¥19.90". */
export const formatPlatformPrice = (amount: number): string =>
  formatStoreOrderPrice(amount).replace(/\.00$/, '')

/** To the nearest cent. Halves go away from zero, here and below. */
export const roundCents = (amount: number): number =>
  amount < 0 ? 0 - Math.round(-amount) : Math.round(amount)

/** One of so many equal shares. */
export const shareOf = (amount: number, shares: number): number =>
  divide(BigInt(amount), BigInt(shares))

/** Counts with the digits of the percentage: as a float, 4.1 % of 1500 is just below 61.5. */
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
