import type { Database } from '../../database/database.ts'
import { rawSql } from '../../database/sql.ts'
import { putAllProxyGroups } from '../custom/proxy-groups-table.ts'
import { profilesTable } from '../profiles-table.ts'
import { clashProvidersTable } from '../rule-sets/clash-providers-table.ts'
import { putAllRules } from '../rules/rules-table.ts'
import { scriptsTable } from '../scripts/scripts-table.ts'
import type { MigrationData } from './migration-data.ts'

/** Stores everything in one transaction. Rows whose owner is missing are left out. */
export async function restoreMigrationData(
  database: Database,
  { profiles, scripts, rules, disabledRules, proxyGroups, clashProviders }: Rows,
): Promise<void> {
  const lists = [profiles, scripts, rules, disabledRules, proxyGroups, clashProviders]
  if (lists.every((list) => list.length === 0)) return
  await database.transaction(async (transaction) => {
    // A row may be inserted before the one that it refers to.
    await transaction.run(rawSql('PRAGMA defer_foreign_keys = ON'))
    await profilesTable.put(transaction, profiles)
    await scriptsTable.put(transaction, scripts)
    await putAllRules(transaction, rules, disabledRules)
    await putAllProxyGroups(transaction, proxyGroups)
    await clashProvidersTable.put(transaction, clashProviders)
    for (const orphans of orphansInOrder) await transaction.run(rawSql(`DELETE FROM ${orphans}`))
  })
}

type Rows = Omit<MigrationData, 'configMap'>

/** Rules are deleted before the rows that disable them. Beware: even NULL is "not in" an empty table. */
const orphansInOrder = [
  'rules WHERE profile_id IS NOT NULL AND profile_id NOT IN (SELECT id FROM profiles)',
  `disabled_rules WHERE profile_id NOT IN (SELECT id FROM profiles)
    OR rule_id NOT IN (SELECT id FROM rules)`,
  'proxy_groups WHERE profile_id NOT IN (SELECT id FROM profiles)',
  `proxy_dialers WHERE profile_id NOT IN (SELECT id FROM profiles)
    OR proxy_id NOT IN (SELECT id FROM custom_proxies)`,
]
