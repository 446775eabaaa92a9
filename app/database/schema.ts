/*
 * Defines the current layout of the database and creates whatever tables and indexes are absent. A
 * new file gets the whole schema at once, while a migration creates tables before its steps and
 * indexes after them. Creation goes by name alone: a table that exists with older columns stays as
 * it is, and changing it is up to a migration step.
 */
import type { Connection } from './connection.ts'
import { rawSql } from './sql.ts'

/**
 * Written to user_version at the end of each migration. A change to an existing table needs a
 * higher number together with a step for it, or older files keep their columns; a new table is
 * added by any migration.
 */
export const schemaVersion = 23

/** The columns of each table. Booleans are 1 and 0, times are whole seconds since the epoch. */
const tables = {
  profiles: `
    id INTEGER NOT NULL,
    type TEXT NOT NULL,
    label TEXT NOT NULL,
    current_group_name TEXT,
    url TEXT NOT NULL,
    age_secret_key TEXT,
    last_update_date INTEGER,
    extend_type TEXT NOT NULL,
    script_id INTEGER,
    match_target TEXT,
    auto_update_duration_millis INTEGER NOT NULL,
    subscription_info TEXT,
    auto_update INTEGER NOT NULL CHECK (auto_update IN (0, 1)),
    selected_map TEXT NOT NULL,
    unfold_set TEXT NOT NULL,
    "order" INTEGER,
    overrides TEXT,
    PRIMARY KEY (id)`,
  scripts: `
    id INTEGER NOT NULL,
    label TEXT NOT NULL,
    last_update_time INTEGER NOT NULL,
    url TEXT,
    "order" INTEGER,
    PRIMARY KEY (id)`,
  rules: `
    id INTEGER NOT NULL,
    profile_id INTEGER REFERENCES profiles (id) ON DELETE CASCADE,
    rule_action TEXT NOT NULL,
    content TEXT,
    rule_target TEXT,
    rule_provider TEXT,
    sub_rule TEXT,
    no_resolve INTEGER NOT NULL DEFAULT 0 CHECK (no_resolve IN (0, 1)),
    src INTEGER NOT NULL DEFAULT 0 CHECK (src IN (0, 1)),
    "order" TEXT,
    PRIMARY KEY (id)`,
  disabled_rules: `
    profile_id INTEGER NOT NULL REFERENCES profiles (id) ON DELETE CASCADE,
    rule_id INTEGER NOT NULL REFERENCES rules (id) ON DELETE CASCADE,
    PRIMARY KEY (profile_id, rule_id)`,
  proxy_groups: `
    id INTEGER NOT NULL,
    profile_id INTEGER NOT NULL REFERENCES profiles (id) ON DELETE CASCADE,
    name TEXT NOT NULL,
    type TEXT NOT NULL,
    proxies TEXT,
    use TEXT,
    definition TEXT NOT NULL DEFAULT '{}',
    "order" TEXT,
    PRIMARY KEY (id)`,
  icon_records: `
    url TEXT NOT NULL,
    last_accessed INTEGER NOT NULL,
    PRIMARY KEY (url)`,
  icon_sets: `
    id INTEGER NOT NULL,
    name TEXT NOT NULL,
    url TEXT NOT NULL,
    icons TEXT NOT NULL,
    last_update_time INTEGER,
    "order" INTEGER,
    PRIMARY KEY (id)`,
  clash_providers: `
    id INTEGER NOT NULL,
    kind TEXT NOT NULL,
    label TEXT NOT NULL,
    url TEXT NOT NULL,
    behavior TEXT,
    format TEXT,
    "order" INTEGER,
    PRIMARY KEY (id)`,
  custom_proxies: `
    id INTEGER NOT NULL,
    definition TEXT NOT NULL,
    "order" TEXT,
    empty_options TEXT,
    PRIMARY KEY (id)`,
  proxy_dialers: `
    profile_id INTEGER NOT NULL REFERENCES profiles (id) ON DELETE CASCADE,
    proxy_id INTEGER NOT NULL REFERENCES custom_proxies (id) ON DELETE CASCADE,
    target TEXT NOT NULL,
    PRIMARY KEY (profile_id, proxy_id)`,
  ip_qualities: `
    ip TEXT NOT NULL,
    quality TEXT NOT NULL,
    checked_at INTEGER NOT NULL,
    PRIMARY KEY (ip)`,
  mitm_modules: `
    id INTEGER NOT NULL,
    name TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    url TEXT,
    enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
    "order" INTEGER,
    arguments TEXT NOT NULL DEFAULT '{}',
    resources TEXT NOT NULL DEFAULT '{}',
    system TEXT,
    scripts INTEGER NOT NULL DEFAULT 0,
    last_update_time INTEGER NOT NULL,
    PRIMARY KEY (id)`,
}
export type TableName = keyof typeof tables

/**
 * Each text follows ON in the CREATE INDEX statement. "order" is quoted because it is an SQL
 * keyword.
 */
const indexes = {
  idx_rule_target: 'rules (rule_target)',
  idx_rules_profile_order: 'rules (profile_id, "order")',
  idx_proxy_groups_profile_order: 'proxy_groups (profile_id, "order")',
  last_accessed_url: 'icon_records (last_accessed, url)',
}
type IndexName = keyof typeof indexes

/**
 * Tables come first, since an index can't be created on an absent table. Both parts skip what
 * exists, so a repeated call does no harm.
 */
export async function createSchema(connection: Connection): Promise<void> {
  await createMissingTables(connection)
  await createMissingIndexes(connection, Object.keys(indexes) as IndexName[])
}

/**
 * The order of the tables doesn't matter to their foreign keys, because SQLite doesn't look up a
 * referenced table when it creates the one that refers to it.
 */
export async function createMissingTables(connection: Connection): Promise<void> {
  for (const table of Object.keys(tables) as TableName[]) await createTable(connection, table)
}

/** Creates the table if it doesn't exist, optionally under another name. */
export async function createTable(
  connection: Connection,
  table: TableName,
  name: string = table,
): Promise<void> {
  // Under another name the table has the same columns and constraints, so it can stand beside the
  // old one. Its foreign keys still refer to the usual names.
  await connection.run(rawSql(`CREATE TABLE IF NOT EXISTS ${name} (${tables[table]})`))
}

/**
 * The indexed columns must exist by now. A file of version 16 gets profile_id in rules only during
 * its migration, so idx_rules_profile_order would fail before that. Dropping a table also drops
 * its indexes, which is why a migration asks for idx_rule_target again.
 */
export async function createMissingIndexes(
  connection: Connection,
  names: readonly IndexName[],
): Promise<void> {
  for (const name of names) {
    await connection.run(rawSql(`CREATE INDEX IF NOT EXISTS ${name} ON ${indexes[name]}`))
  }
}
