import { number, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** Bytes that the core has carried, of one second or in all. */
export const Traffic = record({ up: number.or(0), down: number.or(0) })
export interface Traffic extends ValueOf<typeof Traffic> {}

/** The latest sample; none carried where there is none. */
export const safeLast = (samples: readonly Traffic[]): Traffic => samples.at(-1) ?? Traffic.defaults
