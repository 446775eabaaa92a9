import { anyJson, bigint, listOf, number, string, type ValueOf } from '../../common/records/kind.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../../platform/api.ts'
import { cents, percentOf, roundCents } from './money.ts'

/** `Number` alone also finds a fee in "" and in "0x10". */
const toNumber = (text: string): number =>
  /^\s*[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?\s*$/i.test(text) ? Number(text) : Number.NaN

/** In cents or in percent. What exceeds it is no fee that anybody takes. */
const highestFee = 1e8

/** A number, or the text of one. */
const fee = anyJson.through(
  (json) => {
    const value = typeof json === 'string' ? toNumber(json) : number.fromJson(json)
    if (Math.abs(value) <= highestFee) return value
    throw new SyntaxError('Invalid payment fee')
  },
  (value) => value,
)

/** A way to pay, with what it costs. */
export const PlatformPaymentMethod = record(
  {
    id: bigint,
    name: string.or(''),
    /** A short mark, or where a picture is. */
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
