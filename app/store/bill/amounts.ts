import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { formatStoreOrderPrice } from '../records/money.ts'
import { original, type PlatformOrderQuote, planCredit } from '../records/quote.ts'

/** The payment status of an order. `quoted` isn't ordered yet, and `void` was cancelled or credited. */
export type Standing = 'quoted' | 'unpaid' | 'paid' | 'void'

export type BillLine = readonly [label: string, amount: string]

/** The lines from the original price to the amount due. Lines with a zero amount are left out. */
export function breakdown(
  quote: PlatformOrderQuote,
  standing: Standing,
  texts: AppLocalizations,
): BillLine[] {
  const { totalAmount, discountAmount, balanceAmount, surplusCredit } = quote
  const credit = planCredit(quote)
  const lines = [line(texts.storeOriginalPrice, original(quote))]
  if (discountAmount > 0) lines.push(line(texts.storeDiscount, discountAmount, '-'))
  if (credit > 0) {
    lines.push(
      line(texts.storeCredit, credit, '-'),
      line(texts.storeAfterCredit, totalAmount + balanceAmount),
    )
  }
  if (balanceAmount > 0) {
    if (standing === 'paid') lines.push(line(texts.storeBalancePayment, balanceAmount))
    else if (standing === 'unpaid') lines.push(line(texts.storeBalanceDeducted, balanceAmount))
    else lines.push(line(texts.storeBalanceDeduction, balanceAmount, '-'))
  }
  if (surplusCredit > 0) lines.push(line(texts.storeCreditRemainder, surplusCredit))
  return lines
}

/** The total that the person pays or has paid, including the fee. */
export function bottomLine(
  { totalAmount, balanceAmount }: PlatformOrderQuote,
  fee: number,
  standing: Standing,
  texts: AppLocalizations,
): BillLine {
  if (standing === 'void') return line(texts.storePaymentOrderAmount, totalAmount + fee)
  if (totalAmount > 0) {
    return line(
      standing === 'paid' ? texts.storeChannelPaid : texts.storeStillPay,
      totalAmount + fee,
    )
  }
  return line(
    balanceAmount > 0 ? texts.storeBalancePayment : texts.storeNoExtraPayment,
    balanceAmount,
  )
}

const line = (label: string, amount: number, sign = ''): BillLine => [
  label,
  sign + formatStoreOrderPrice(amount),
]
