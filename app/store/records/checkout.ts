import { anyJson, integer, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import type { PlatformApi } from '../../platform/api.ts'

/** How to pay an order: with a QR code (type 0), at a URL (1), or not at all, since it is paid (-1). Never log it. */
export const PlatformCheckout = record({ type: integer, data: anyJson })
export interface PlatformCheckout extends ValueOf<typeof PlatformCheckout> {}

/** Whether the order is paid already, for example from the balance. */
export const settled = ({ type, data }: PlatformCheckout): boolean => type === -1 && data === true

/** The text of the QR code, which can also be pasted into a wallet app. */
export const checkoutCode = ({ type, data }: PlatformCheckout): string | null =>
  type === 0 && typeof data === 'string' && data.trim() !== '' ? data : null

/**
 * The URL of the payment page. The QR code may contain one too, but only http(s) URLs count: any other scheme could
 * start a program on this machine.
 */
export function checkoutUri({ type, data }: PlatformCheckout): string | null {
  if ((type !== 0 && type !== 1) || typeof data !== 'string') return null
  return webLink.test(data) && !repaired.test(data) && URL.canParse(data) ? data : null
}

// Both check the original text, because `URL` repairs backslashes, spaces and a missing host, which changes the target.
const webLink = /^https?:\/\/[^/?#@]+([/?#]|$)/i
const repaired = /[^!-~\u{80}-\u{10ffff}]|\\/u

export const isUsable = (answer: PlatformCheckout): boolean =>
  settled(answer) || checkoutCode(answer) !== null || checkoutUri(answer) !== null

/** Binds the order to a payment method. The id 0 is for orders that need none. */
export const checkout = (
  api: PlatformApi,
  session: string,
  tradeNo: string,
  methodId: bigint,
): Promise<PlatformCheckout> =>
  api.send('user/order/checkout', PlatformCheckout.fromJson, {
    session,
    data: { trade_no: tradeNo, method: methodId },
  })
