import { bigint, boolean, string, type ValueOf } from '../common/kind.ts'
import { record } from '../common/record.ts'
import { RuleAction } from './rule-action.ts'

/** One routing rule. */
export const Rule = record({
  id: bigint,
  /** Null for a rule of all profiles. */
  profileId: bigint.orNull,
  ruleAction: RuleAction,
  content: string.orNull,
  ruleTarget: string.orNull,
  ruleProvider: string.orNull,
  subRule: string.orNull,
  noResolve: boolean.or(false),
  src: boolean.or(false),
  /** A fractional index key. */
  order: string.orNull,
})
export interface Rule extends ValueOf<typeof Rule> {}
