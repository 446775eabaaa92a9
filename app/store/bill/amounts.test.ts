/*
 * Checks the wording and sign of the balance line and of the closing sum for each status, with a
 * balance of 500 cents.
 */
import { expect, test } from 'vitest'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { PlatformOrderQuote } from '../records/quote.ts'
import { bottomLine, breakdown, type Standing } from './amounts.ts'

const texts = currentAppLocalizations.value

test.for<[Standing, number, string, string]>([
  ['quoted', 1000, 'Balance deduction -¥5.00', 'Still to pay ¥10.45'],
  ['unpaid', 1000, 'Balance already deducted ¥5.00', 'Still to pay ¥10.45'],
  ['paid', 1000, 'Balance payment ¥5.00', 'Paid through channel ¥10.45'],
  ['void', 1000, 'Balance deduction -¥5.00', 'Order amount ¥10.45'],
  ['quoted', 0, 'Balance deduction -¥5.00', 'Balance payment ¥5.00'],
])(
  'an order that is %s with %i cents beyond the balance says "%s" and "%s"',
  ([standing, total, balance, sum]) => {
    const quote = PlatformOrderQuote.fromJson({ total_amount: total, balance_amount: 500 })
    // The balance line comes last here because the quote has no surplus credit, whose line would
    // follow it.
    expect(breakdown(quote, standing, texts).at(-1)?.join(' ')).toBe(balance)
    // `total && 45` makes the fee 0 when nothing is left to pay. Otherwise 1000 + 45 cents give
    // ¥10.45.
    expect(bottomLine(quote, total && 45, standing, texts).join(' ')).toBe(sum)
  },
)
