import type { SqlValue } from '../../device/database.ts'
import { inListOrder } from '../common/ids/indexing.ts'
import { parseRule } from '../core/rules/rule.ts'
import { columnsOf, exists } from './alter-table.ts'
import type { Connection } from './connection.ts'
import { createMissingTables } from './schema.ts'
import { rawSql, sql } from './sql.ts'

/** Converts rules from lines of text to columns, and their order from numbers to fractional index keys. */
export async function migrateV1Rules(file: Connection): Promise<void> {
  if ((await columnsOf(file, 'rules')).has('value')) {
    const lines = await file.rows(sql`SELECT id, value FROM rules`)
    await file.run(sql`DROP TABLE rules`)
    await createMissingTables(file)
    await file.run({
      text: `INSERT INTO rules (id, rule_action, content, rule_target, rule_provider, sub_rule, no_resolve, src)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      parameters: lines.map(({ id, value }) => {
        const rule = parseRule(String(value), id as bigint)
        return [
          rule.id,
          rule.ruleAction,
          rule.content,
          rule.ruleTarget,
          rule.ruleProvider,
          rule.subRule,
          Number(rule.noResolve),
          Number(rule.src),
        ]
      }),
    })
  }
  if (!(await exists(file, 'profile_rule_mapping'))) return
  // Some rules have sort keys already, if an earlier migration was interrupted after this step.
  const mappings = await file.rows(sql`
    SELECT id FROM profile_rule_mapping
    WHERE NOT EXISTS (SELECT 1 FROM profile_rule_mapping WHERE typeof("order") = 'text')
    ORDER BY scene, "order" DESC, id DESC`)
  await file.run({
    text: 'UPDATE profile_rule_mapping SET "order" = ? WHERE id = ?',
    parameters: inListOrder(mappings).map(({ order, id }) => [order, id as SqlValue]),
  })
}

/** Moves the profile of each rule from a mapping table into the rule. Old groups and dialers are deleted. */
export async function untieRules(file: Connection): Promise<void> {
  // A rule keeps its first mapping, global ones before others. Rules without a mapping are deleted.
  await file.run(sql`
    CREATE TABLE kept_rules AS
    SELECT rules.id, mapping.profile_id, rule_action, content, rule_target, rule_provider, sub_rule, no_resolve, src,
      mapping."order"
    FROM rules JOIN (
      SELECT *, row_number() OVER (PARTITION BY rule_id ORDER BY profile_id IS NOT NULL, "order") AS place
      FROM profile_rule_mapping
      WHERE profile_id IS NULL AND scene IS NULL OR scene = 'added' AND profile_id IN (
        SELECT id FROM profiles WHERE extend_type IN ('standard', 'script')
      )
    ) AS mapping ON rule_id = rules.id AND place = 1`)
  await file.run(sql`
    INSERT INTO disabled_rules (profile_id, rule_id)
    SELECT profile_id, rule_id FROM profile_rule_mapping
    WHERE scene = 'disabled' AND profile_id IN (SELECT id FROM profiles) AND rule_id IN (SELECT id FROM kept_rules)
    UNION
    SELECT profiles.id, kept_rules.id FROM profiles JOIN kept_rules ON profile_id IS NULL
    WHERE extend_type NOT IN ('standard', 'script')`)
  for (const table of ['profile_rule_mapping', 'rules', 'proxy_dialers', 'proxy_groups']) {
    await file.run(rawSql(`DROP TABLE ${table}`))
  }
  await createMissingTables(file)
  await file.run(sql`
    INSERT INTO rules (id, profile_id, rule_action, content, rule_target, rule_provider, sub_rule, no_resolve, src,
      "order")
    SELECT * FROM kept_rules`)
  await file.run(sql`DROP TABLE kept_rules`)
}
