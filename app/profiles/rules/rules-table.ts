import { inListOrder } from '../../common/ids/indexing.ts'
import { stringifyJson } from '../../common/records/json.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { Rule, renamedRuleSets, ruleSets } from '../../core/rules/rule.ts'
import { nestsRules, RuleAction } from '../../core/rules/rule-action.ts'
import { flag } from '../../database/columns.ts'
import type { Connection } from '../../database/connection.ts'
import { type Query, sql } from '../../database/sql.ts'
import { Table } from '../../database/table.ts'
import { DisabledRule } from './disabled-rule.ts'

export const rulesTable = new Table<Rule>(
  'rules',
  record({ ...Rule.fields, noResolve: flag, src: flag }, { keys: snakeCase }),
)

export const disabledRulesTable = new Table<DisabledRule>(
  'disabled_rules',
  record(DisabledRule.fields, { keys: snakeCase }),
  ['profile_id', 'rule_id'],
)

/** The global rules, which apply to all profiles. */
export const queryGlobalRules = (): Query<Rule> => ownedBy(null)

/** A profile's own rules. */
export const queryProfileRules = (profileId: bigint): Query<Rule> => ownedBy(profileId)

const ownedBy = (profileId: bigint | null) =>
  rulesTable.select(sql`WHERE profile_id IS ${profileId} ORDER BY "order" NULLS LAST`)

/** The rules added to a profile: its own, then the global ones that it doesn't disable. */
export const queryAddedRules = (profileId: bigint): Query<Rule> =>
  rulesTable.select(sql`
    WHERE (profile_id = ${profileId} OR profile_id IS NULL)
      AND id NOT IN (SELECT rule_id FROM disabled_rules WHERE profile_id = ${profileId})
    ORDER BY profile_id IS NULL, "order" NULLS LAST`)

/** Renames a rule set in the rules of some profiles. Returns how many rules were changed. */
export async function renameRuleProvider(
  transaction: Connection,
  profileIds: readonly bigint[],
  newName: string,
  oldName: string,
): Promise<number> {
  const profiles = stringifyJson(profileIds)
  const renamed = await transaction.run(sql`
    UPDATE rules SET rule_provider = ${newName}
    WHERE profile_id IN (SELECT value FROM json_each(${profiles}))
      AND rule_action = 'RULE_SET' AND rule_provider = ${oldName}`)
  const nesting = await transaction.get(
    rulesTable.select(sql`
      WHERE profile_id IN (SELECT value FROM json_each(${profiles}))
        AND rule_action IN (SELECT value FROM json_each(${nestingActions})) AND instr(content, ${oldName})`),
  )
  const changed = nesting.filter((rule) => ruleSets(rule).includes(oldName))
  await rulesTable.put(
    transaction,
    changed.map((rule) => renamedRuleSets(rule, new Map([[oldName, newName]]))),
  )
  return renamed + changed.length
}

const nestingActions = stringifyJson(RuleAction.names.filter(nestsRules))

/** Stores rules in the order of the list, and which profiles disable them. */
export async function putAllRules(
  connection: Connection,
  rules: readonly Rule[],
  disabledRules: readonly DisabledRule[],
): Promise<void> {
  await rulesTable.put(connection, inListOrder(rules))
  await disabledRulesTable.put(connection, disabledRules)
}
