import { number, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** The number of bytes that the core has transferred, in one second or in total. */
export const Traffic = record({ up: number.or(0), down: number.or(0) })
export interface Traffic extends ValueOf<typeof Traffic> {}

/** The latest sample; zero if there is none. */
export const safeLast = (samples: readonly Traffic[]): Traffic => samples.at(-1) ?? Traffic.defaults
