import { anyJson, integer, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import type { PlatformApi } from '../../platform/api.ts'

/** How an order is to be paid: by a code (type 0), at a link (1), or not any more (-1). Never to be logged. */
export const PlatformCheckout = record({ type: integer, data: anyJson })
export interface PlatformCheckout extends ValueOf<typeof PlatformCheckout> {}

/** Whether the order is paid already, as one is that costs nothing beyond the balance. */
export const settled = ({ type, data }: PlatformCheckout): boolean => type === -1 && data === true

/** What a person scans or pastes into their wallet. */
export const checkoutCode = ({ type, data }: PlatformCheckout): string | null =>
  type === 0 && typeof data === 'string' && data.trim() !== '' ? data : null

/**
 * The page at which a person pays; a code may be one too. A link into a wallet app is none: it could start any program
 * of this machine, and stays a code.
 */
export function checkoutUri({ type, data }: PlatformCheckout): string | null {
  if ((type !== 0 && type !== 1) || typeof data !== 'string') return null
  return webLink.test(data) && !repaired.test(data) && URL.canParse(data) ? data : null
}

// Both look at the text itself: `URL` mends backslashes, blanks and a missing host, and then leads somewhere else.
const webLink = /^https?:\/\/[^/?#@]+([/?#]|$)/i
const repaired = /[^!-~\u{80}-\u{10ffff}]|\\/u

export const isUsable = (answer: PlatformCheckout): boolean =>
  settled(answer) || checkoutCode(answer) !== null || checkoutUri(answer) !== null

/** Binds the order to the method. An order that needs none is checked out with the id 0. */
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
