import { anyJson, bigint, listOf, number, string, type ValueOf } from '../../common/records/kind.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../../platform/api.ts'
import { cents, percentOf, roundCents } from './money.ts'

/** Stricter than `Number`, which also accepts "" and "0x10". */
const toNumber = (text: string): number =>
  /^\s*[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?\s*$/i.test(text) ? Number(text) : Number.NaN

/** The highest plausible fee, in cents or in percent. */
const maxFee = 1e8

/** A number, or a string that contains one. */
const fee = anyJson.through(
  (json) => {
    const value = typeof json === 'string' ? toNumber(json) : number.fromJson(json)
    if (Math.abs(value) <= maxFee) return value
    throw new SyntaxError('Invalid payment fee')
  },
  (value) => value,
)

/** A payment method with its fees. */
export const PlatformPaymentMethod = record(
  {
    id: bigint,
    name: string.or(''),
    /** A short text, the path of a bundled icon, or a URL. */
    icon: string.or(''),
    handlingFeeFixed: fee.through(
      (amount) => cents.fromJson(roundCents(amount)),
      (amount) => amount,
    ).orNull,
    handlingFeePercent: fee.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformPaymentMethod extends ValueOf<typeof PlatformPaymentMethod> {}

export const handlingFeeInCents = (method: PlatformPaymentMethod, amount: number): number =>
  percentOf(amount, method.handlingFeePercent ?? 0) + (method.handlingFeeFixed ?? 0)

export const totalInCents = (method: PlatformPaymentMethod, amount: number): number =>
  amount + handlingFeeInCents(method, amount)

export const paymentMethods = (
  api: PlatformApi,
  session: string,
): Promise<readonly PlatformPaymentMethod[]> =>
  api.request('user/order/getPaymentMethod', listOf(PlatformPaymentMethod).fromJson, { session })
