import { bigint, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** A global rule that is disabled in one profile. */
export const DisabledRule = record({ profileId: bigint, ruleId: bigint })
export interface DisabledRule extends ValueOf<typeof DisabledRule> {}
