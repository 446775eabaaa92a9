import { hash } from 'node:crypto'

// Amounts are in cents of a yuan, rates in percent.

/** How many paying friends it takes to apply as an agent. */
export const requiredFriends = 3
/** How many days after an order its commission can be withdrawn. */
export const confirmDays = 7
export const firstOrderRate = 30

/** Lowest first. */
export const levels = [
  { level: 1, min_paid_invitees: 0, rate: 10 },
  { level: 2, min_paid_invitees: 10, rate: 15 },
  { level: 3, min_paid_invitees: 40, rate: 20 },
] as const

export const levelOf = (paidFriends: number) =>
  levels.findLast((level) => paidFriends >= level.min_paid_invitees) ?? levels[0]

export const withdrawTerms = {
  min_amount: 5000,
  cny_per_usdt: '7.20',
  free_fee_amount: 20_000,
  fee_usdt: '1.50',
  inactive_address_fee_usdt: '2.00',
}

/** In USDT, as a decimal text. */
export function payoutOf(amount: number, isAddressNew: boolean): string {
  const { cny_per_usdt, free_fee_amount, fee_usdt, inactive_address_fee_usdt } = withdrawTerms
  const hundredths = (text: string) => Number(text.replace('.', ''))
  let payout = Math.floor((amount * 100) / hundredths(cny_per_usdt))
  if (amount < free_fee_amount) payout -= hundredths(fee_usdt)
  if (isAddressNew) payout -= hundredths(inactive_address_fee_usdt)
  return (payout / 100).toFixed(2)
}

/** Such an address is a version byte, twenty bytes and their checksum, in base 58. */
export function isTronAddress(text: string): boolean {
  if (!/^T[1-9A-HJ-NP-Za-km-z]{33}$/.test(text)) return false
  const digits = '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz'
  const hex = Array.from(text, (sign) => BigInt(digits.indexOf(sign)))
    .reduce((value, digit) => value * 58n + digit)
    .toString(16)
  const sum = hash('sha256', hash('sha256', Buffer.from(hex.slice(0, 42), 'hex'), 'buffer'))
  return hex.startsWith('41') && hex.slice(42) === sum.slice(0, 8)
}

/** A valid address that belongs to nobody, to try withdrawals with. */
export const sampleAddress = 'TJ6yaJcwFK6fojr1KNw3eSR82ipktfaBYr'
