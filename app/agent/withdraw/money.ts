import { cents, denominator, PlatformAgentDecimal } from '../records/decimal.ts'
import type { PlatformAgentWithdrawRule } from '../records/rules.ts'

/** Parses an amount such as "19.99", and returns it in cents; null for any other text. */
export function parseAgentYuan(text: string): bigint | null {
  const [, yuan, fraction = ''] = /^(\d{1,9})(?:\.(\d{0,2}))?$/.exec(text.trim()) ?? []
  return yuan === undefined ? null : BigInt(yuan + fraction.padEnd(2, '0'))
}

/** Filters the text of the amount field after `inserted` was typed or pasted. */
export function filterAmount(text: string, inserted: string): string {
  let plain = text.replace(/[。．｡٫·]/g, '.').replace(/[，、､،]/g, ',')
  if (plain.includes(',')) {
    // The comma of a pasted "5,00" is the point, also when digits follow it in the field.
    const isPoint = /^\d*\D\d{0,2}$/.test(inserted.trim())
    plain = plain.trim()
    if (isPoint || /^\d+,\d{0,2}$/.test(plain)) plain = plain.replace(',', '.')
    else if (/^[1-9]\d{0,2}(,\d{3}){1,2}(\.\d*)?$/.test(plain)) plain = plain.replaceAll(',', '')
    // Any other text with commas is cleared: keeping only its beginning would give another amount.
    else return ''
  }
  return /^\d{0,9}(\.\d{0,2})?/.exec(plain)![0]
}

/** Amounts in hundredths of a USDT. */
export interface PlatformAgentWithdrawEstimate {
  readonly converted: bigint
  readonly fee: bigint
  readonly payout: bigint
}

/** Estimates the payout for an amount in cents of a yuan, without the extra fee for an inactive address. */
export function estimateAgentWithdrawal(
  amount: bigint,
  rule: PlatformAgentWithdrawRule,
): PlatformAgentWithdrawEstimate {
  const rate = PlatformAgentDecimal.parse(rule.cnyPerUsdt)
  const converted = (amount * denominator(rate)) / rate.units
  const fee = amount < rule.freeFeeAmount ? cents(PlatformAgentDecimal.parse(rule.feeUsdt)) : 0n
  return { converted, fee, payout: converted > fee ? converted - fee : 0n }
}
