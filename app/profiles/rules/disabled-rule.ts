import { bigint, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** A rule of all profiles that one profile leaves out. */
export const DisabledRule = record({ profileId: bigint, ruleId: bigint })
export interface DisabledRule extends ValueOf<typeof DisabledRule> {}
