/*
 * Runs the rule queries and writes against a real database, made anew for each test with two
 * profiles. The tests cover how own, global and disabled rules combine into one list, how a list
 * gets its order keys, and which references a rename reaches. Most compare only ids, so the
 * sequence of the result is what counts.
 */
import { beforeEach, expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { Rule } from '../../core/rules/rule.ts'
import { Database } from '../../database/database.ts'
import { rawSql, sql } from '../../database/sql.ts'
import {
  disabledRulesTable,
  putAllRules,
  queryAddedRules,
  queryGlobalRules,
  queryProfileRules,
  renameRuleProvider,
  rulesTable,
} from './rules-table.ts'

let database: Database

/** Two profiles, 1 and 2. */
beforeEach(async () => {
  database = new Database(testDevice().database)
  for (const id of [1, 2]) {
    await database.run(
      rawSql(`INSERT INTO profiles (id, type, label, url, extend_type, auto_update_duration_millis, auto_update,
        selected_map, unfold_set) VALUES (${id}, 'custom', '', '', 'standard', 0, 0, '{}', '[]')`),
    )
  }
})

/**
 * Without a profileId in the fields, the rule is a global one.
 */
const rule = (id: bigint, fields: Partial<Rule> = {}): Rule => ({
  ...Rule.defaults,
  id,
  ruleAction: 'DOMAIN',
  content: 'example.com',
  ...fields,
})

const idsOf = (rules: readonly Rule[]) => rules.map(({ id }) => id)

test('adds a profile’s own rules and the global ones, without those that it disables', async () => {
  await rulesTable.put(database, [
    rule(10n, { order: 'a1' }),
    rule(11n, { order: null }),
    rule(12n, { order: 'Zz' }),
    rule(13n, { order: 'a0', profileId: 1n }),
    rule(14n, { order: 'Zz', profileId: 1n }),
    rule(15n, { order: 'a0', profileId: 2n }),
  ])
  // Keys compare by character code, where capitals precede small letters: "Zz" comes before "a1",
  // and null goes last.
  expect(idsOf(await database.get(queryGlobalRules()))).toEqual([12n, 10n, 11n])
  expect(idsOf(await database.get(queryProfileRules(1n)))).toEqual([14n, 13n])

  // Rule 14 is profile 1's own, which shows that an entry here hides own rules as well as global
  // ones.
  const leftOut = [
    { profileId: 1n, ruleId: 12n },
    { profileId: 1n, ruleId: 14n },
    { profileId: 2n, ruleId: 10n },
  ]
  await disabledRulesTable.put(database, leftOut)
  // Storing the same pairs again must not fail, as profile and rule id together form the key.
  await disabledRulesTable.put(database, leftOut)
  expect(idsOf(await database.get(queryAddedRules(1n)))).toEqual([13n, 10n, 11n])
  expect(idsOf(await database.get(queryAddedRules(2n)))).toEqual([15n, 12n, 11n])
  // Profile 3 has neither rules nor entries of its own, so it gets all the global rules.
  expect(idsOf(await database.get(queryAddedRules(3n)))).toEqual([12n, 10n, 11n])
})

test('stores a list in its order, also over rules that are there', async () => {
  // This rule is stored again below as the second of three, so its key goes from "a5" to "a1", and
  // it moves from the global rules to profile 1.
  const old = rule(10n, { order: 'a5', ruleTarget: 'DIRECT', noResolve: true })
  await rulesTable.put(database, [old])
  const rules = [
    rule(11n, { order: 'a3', ruleAction: 'RULE_SET', ruleProvider: 'ads', src: true }),
    { ...old, profileId: 1n, noResolve: false },
    rule(12n),
  ]
  await putAllRules(database, rules, [{ profileId: 1n, ruleId: 12n }])
  const stored = await database.get(rulesTable.select(sql`ORDER BY "order"`))
  expect(stored).toEqual(rules.map((each, index) => ({ ...each, order: `a${index}` })))
  // Rule 11 has the lower key "a0", but own rules precede global ones; rule 12 is disabled.
  expect(idsOf(await database.get(queryAddedRules(1n)))).toEqual([10n, 11n])
})

test('a rule that can’t be read fails its list', async () => {
  await rulesTable.put(database, [rule(10n), rule(11n)])
  await database.run(sql`UPDATE rules SET rule_action = 'OTHER' WHERE id = 10`)
  // Rule 11 is still readable, yet the whole query rejects instead of leaving out rule 10.
  await expect(database.get(queryGlobalRules())).rejects.toThrow('rule_action')
})

test('renames a rule set wherever the rules of some profiles refer to it', async () => {
  // Only rules 10 and 11 should change. Rule 12 contains the text "ads" but names just the set
  // "ads 2", 13 is a domain, 14 belongs to another profile, and 15 is global.
  const rules = [
    rule(10n, { profileId: 1n, ruleAction: 'RULE_SET', ruleProvider: 'ads', content: null }),
    rule(11n, { profileId: 1n, ruleAction: 'AND', content: '((RULE-SET,ads),(RULE-SET,ads 2))' }),
    rule(12n, { profileId: 1n, ruleAction: 'OR', content: '((RULE-SET,ads 2),(DOMAIN,ads))' }),
    rule(13n, { profileId: 1n, ruleAction: 'DOMAIN', content: 'ads' }),
    rule(14n, { profileId: 2n, ruleAction: 'RULE_SET', ruleProvider: 'ads', content: null }),
    rule(15n, { ruleAction: 'NOT', content: '((RULE-SET,ads))' }),
  ]
  await rulesTable.put(database, rules)
  expect(await renameRuleProvider(database, [], 'bad', 'ads')).toBe(0)
  // One direct and one nested reference make 2; the id 9, which no profile has, adds nothing.
  expect(await renameRuleProvider(database, [1n, 9n], 'bad', 'ads')).toBe(2)
  expect(await database.get(rulesTable.select(sql`ORDER BY id`))).toEqual([
    { ...rules[0], ruleProvider: 'bad' },
    { ...rules[1], content: '((RULE-SET,bad),(RULE-SET,ads 2))' },
    ...rules.slice(2),
  ])
})
