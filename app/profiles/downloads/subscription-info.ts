import { integer, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** A subscription's traffic in bytes, and its end in seconds since the epoch; 0 when unknown. */
export const SubscriptionInfo = record({
  upload: integer.or(0),
  download: integer.or(0),
  total: integer.or(0),
  expire: integer.or(0),
})
export interface SubscriptionInfo extends ValueOf<typeof SubscriptionInfo> {}

/** Reads the header "subscription-userinfo": "upload=1; download=2; total=3; expire=4". Skips what it can't read. */
export function formHString(header: string | null | undefined): SubscriptionInfo {
  const pieces = (header ?? '').matchAll(/([^;=]*)=([^;]*)/g)
  const numbers = Array.from(pieces, ([, key = '', value = '']) => [
    key.trim().toLowerCase(),
    value.trim() ? Number(value) : Number.NaN,
  ])
  const readable = numbers.filter(([, value]) => Number.isFinite(value))
  return SubscriptionInfo.fromJson(Object.fromEntries(readable))
}
