import { addColumnIfMissing, columnsOf, exists, rebuild } from './alter-table.ts'
import type { Connection } from './connection.ts'
import { moveGroupOptionsToDefinition } from './migrate-proxy-groups.ts'
import { migrateV1Rules, untieRules } from './migrate-rules.ts'
import { createMissingIndexes, createMissingTables, createSchema, schemaVersion } from './schema.ts'
import { rawSql, sql } from './sql.ts'

/**
 * Migrates a file from an older version; 0 is a new file, or one whose creation was interrupted. Call this in a
 * transaction, with foreign keys disabled.
 */
export async function migrate(file: Connection, version: number): Promise<void> {
  const isNew = version === 0 && !(await exists(file, 'profiles'))
  if (isNew) await createSchema(file)
  else {
    await createMissingTables(file)
    for (const [next, step] of steps) if (version < next) await step(file)
    await createMissingIndexes(file, [
      'idx_rule_target',
      'idx_rules_profile_order',
      'idx_proxy_groups_profile_order',
    ])
  }
  await file.run(rawSql(`PRAGMA user_version = ${schemaVersion}`))
}

/** The migration to each version. A file may already have part of it, so each step checks what is left to do. */
const steps: [version: number, step: (file: Connection) => Promise<void>][] = [
  [2, migrateV1Rules],
  [3, (file) => addColumnIfMissing(file, 'profiles', 'match_target', 'TEXT')],
  [4, (file) => addColumnIfMissing(file, 'scripts', 'url', 'TEXT')],
  [5, (file) => addColumnIfMissing(file, 'scripts', 'order', 'INTEGER')],
  [8, (file) => rebuild(file, 'clash_providers')],
  [17, dropProfileCustomProxies],
  [17, migrateToCustomProfiles],
  [17, (file) => addColumnIfMissing(file, 'icon_sets', 'last_update_time', 'INTEGER')],
  [17, (file) => addColumnIfMissing(file, 'profiles', 'overrides', 'TEXT')],
  [18, moveGroupOptionsToDefinition],
  [19, (file) => addColumnIfMissing(file, 'profiles', 'age_secret_key', 'TEXT')],
  [20, (file) => addColumnIfMissing(file, 'custom_proxies', 'empty_options', 'TEXT')],
  [23, (file) => rebuild(file, 'mitm_modules')],
]

/** Makes custom proxies independent of profiles. */
async function dropProfileCustomProxies(file: Connection): Promise<void> {
  if (!(await columnsOf(file, 'custom_proxies')).has('profile_id')) return
  await file.run(sql`DELETE FROM custom_proxies WHERE profile_id IS NOT NULL`)
  await file.run(sql`DROP INDEX IF EXISTS idx_custom_proxies_profile_order`)
  await rebuild(file, 'custom_proxies')
}

/**
 * Moves each rule's profile from a mapping table into the rule, and replaces kinds of profile extension that no longer
 * exist.
 */
async function migrateToCustomProfiles(file: Connection): Promise<void> {
  if ((await columnsOf(file, 'profiles')).has('overwrite_type')) {
    await file.run(sql`ALTER TABLE profiles RENAME COLUMN overwrite_type TO extend_type`)
  }
  if (!(await columnsOf(file, 'profiles')).has('type')) {
    await rebuild(file, 'profiles', { type: "CASE WHEN url = '' THEN 'file' ELSE 'url' END" })
  }
  if (await exists(file, 'profile_rule_mapping')) await untieRules(file)
  await file.run(sql`
    UPDATE profiles SET extend_type = 'standard', match_target = NULL
    WHERE extend_type NOT IN ('standard', 'script')`)
}
