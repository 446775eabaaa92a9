import { cents, denominator, PlatformAgentDecimal } from '../records/decimal.ts'
import type { PlatformAgentWithdrawRule } from '../records/rules.ts'

/** Gives the cents of an amount such as "19.99", from its digits; null for any other text. */
export function parseAgentYuan(text: string): bigint | null {
  const [, yuan, fraction = ''] = /^(\d{1,9})(?:\.(\d{0,2}))?$/.exec(text.trim()) ?? []
  return yuan === undefined ? null : BigInt(yuan + fraction.padEnd(2, '0'))
}

/** What the field for an amount keeps of its text, after something was typed or pasted into it. */
export function filterAmount(text: string, inserted: string): string {
  let plain = text.replace(/[。．｡٫·]/g, '.').replace(/[，、､،]/g, ',')
  if (plain.includes(',')) {
    const isTyped = inserted.length === 1
    plain = plain.trim()
    if (isTyped || /^\d+,\d{0,2}$/.test(plain)) plain = plain.replace(',', '.')
    else if (/^[1-9]\d{0,2}(,\d{3}){1,2}(\.\d*)?$/.test(plain)) plain = plain.replaceAll(',', '')
    // Its beginning would be another amount.
    else return ''
  }
  return /^\d{0,9}(\.\d{0,2})?/.exec(plain)![0]
}

/** In hundredths of a USDT. */
export interface PlatformAgentWithdrawEstimate {
  readonly converted: bigint
  readonly fee: bigint
  readonly payout: bigint
}

/** For an amount in cents of a yuan. Whether the address costs a further fee, only the service knows. */
export function estimateAgentWithdrawal(
  amount: bigint,
  rule: PlatformAgentWithdrawRule,
): PlatformAgentWithdrawEstimate {
  const rate = PlatformAgentDecimal.parse(rule.cnyPerUsdt)
  const converted = (amount * denominator(rate)) / rate.units
  const fee = amount < rule.freeFeeAmount ? cents(PlatformAgentDecimal.parse(rule.feeUsdt)) : 0n
  return { converted, fee, payout: converted > fee ? converted - fee : 0n }
}
