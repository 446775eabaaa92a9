/*
 * Builds databases of older versions with plain SQLite, opens them through Database, and compares
 * the resulting rows and schema with what the current version should hold. The old layouts are SQL
 * texts to which a test adds its own rows before the file is marked with a version number. Further
 * tests cover files whose number is lower than their real state, and an upgrade that fails
 * halfway.
 */
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { expect, test } from 'vitest'
import { temporaryFolder, testDevice } from '../../host/testing/test-device.ts'
import { Database } from './database.ts'
import { schemaVersion } from './schema.ts'
import { rawSql, sql } from './sql.ts'

/** Creates a data folder with the database of an older version. */
function writeOld(version: number, contents: string): string {
  const dataFolder = temporaryFolder()
  const path = join(dataFolder, 'database.sqlite')
  // node:sqlite enforces foreign keys by default, which would reject the mappings below that refer
  // to the absent profile 9.
  const file = new DatabaseSync(path, { enableForeignKeyConstraints: false })
  // The version is a separate argument, so a test can mark a file with a lower number than its
  // layout has.
  file.exec(`${contents}; PRAGMA user_version = ${version}`)
  file.close()
  return dataFolder
}

const openOld = (version: number, contents: string): Database =>
  new Database(testDevice({ dataFolder: writeOld(version, contents) }).database)

/**
 * The values come in the order of the table's columns, so expected rows are plain arrays in the
 * order of the schema. Integers arrive as bigint, hence 10n.
 */
const rowsOf = async (database: Database, table: string) =>
  (await database.rows(rawSql(`SELECT * FROM ${table}`))).map((row) => Object.values(row))

/** The schema of version 1, to which later versions add. */
const version1 = `
  CREATE TABLE profiles (id INTEGER NOT NULL PRIMARY KEY, label TEXT NOT NULL, current_group_name TEXT,
    url TEXT NOT NULL, last_update_date INTEGER, overwrite_type TEXT NOT NULL, script_id INTEGER,
    auto_update_duration_millis INTEGER NOT NULL, subscription_info TEXT, auto_update INTEGER NOT NULL,
    selected_map TEXT NOT NULL, unfold_set TEXT NOT NULL, "order" INTEGER);
  CREATE TABLE scripts (id INTEGER NOT NULL PRIMARY KEY, label TEXT NOT NULL, last_update_time INTEGER NOT NULL);
  CREATE TABLE rules (id INTEGER NOT NULL PRIMARY KEY, value TEXT NOT NULL);
  CREATE TABLE profile_rule_mapping (id TEXT NOT NULL PRIMARY KEY,
    profile_id INTEGER REFERENCES profiles (id) ON DELETE CASCADE,
    rule_id INTEGER NOT NULL REFERENCES rules (id) ON DELETE CASCADE, scene TEXT, "order" INTEGER)`

/**
 * Rules are split into columns and have text sort keys already, but their profile still comes from
 * the mapping table. Profiles have no "type" yet, and custom proxies can still belong to a
 * profile.
 */
const version16 = `
  CREATE TABLE profiles (id INTEGER NOT NULL PRIMARY KEY, label TEXT NOT NULL, current_group_name TEXT,
    url TEXT NOT NULL, last_update_date INTEGER, extend_type TEXT NOT NULL, script_id INTEGER, match_target TEXT,
    auto_update_duration_millis INTEGER NOT NULL, subscription_info TEXT, auto_update INTEGER NOT NULL,
    selected_map TEXT NOT NULL, unfold_set TEXT NOT NULL, "order" INTEGER);
  CREATE TABLE rules (id INTEGER NOT NULL PRIMARY KEY, rule_action TEXT NOT NULL, content TEXT, rule_target TEXT,
    rule_provider TEXT, sub_rule TEXT, no_resolve INTEGER NOT NULL DEFAULT 0, src INTEGER NOT NULL DEFAULT 0);
  CREATE INDEX idx_rule_target ON rules (rule_target);
  CREATE TABLE profile_rule_mapping (id TEXT NOT NULL PRIMARY KEY,
    profile_id INTEGER REFERENCES profiles (id) ON DELETE CASCADE,
    rule_id INTEGER NOT NULL REFERENCES rules (id) ON DELETE CASCADE, scene TEXT, "order" TEXT);
  CREATE TABLE custom_proxies (id INTEGER NOT NULL PRIMARY KEY,
    profile_id INTEGER REFERENCES profiles (id) ON DELETE CASCADE, definition TEXT NOT NULL, "order" TEXT);
  CREATE INDEX idx_custom_proxies_profile_order ON custom_proxies (profile_id, "order");
  CREATE TABLE proxy_groups (id INTEGER NOT NULL PRIMARY KEY,
    profile_id INTEGER NOT NULL REFERENCES profiles (id) ON DELETE CASCADE, name TEXT NOT NULL)`

test('version 1: splits the lines of rules, and reverses their order', async () => {
  const database = openOld(
    1,
    `${version1};
    INSERT INTO profiles (id, label, url, overwrite_type, auto_update_duration_millis, auto_update, selected_map, unfold_set)
      VALUES (1, 'Home', '', 'standard', 1, 0, '{}', '[]'), (2, 'Line', 'https://a.example', 'script', 1, 1, '{}', '[]');
    INSERT INTO rules VALUES
      (10, 'DOMAIN-SUFFIX,example.com,PROXY'),
      (11, 'IP-CIDR,10.0.0.0/8,DIRECT,no-resolve,src'),
      (12, 'RULE-SET,ads,REJECT'),
      (13, 'SUB-RULE,(DST-PORT,80),web');
    INSERT INTO profile_rule_mapping VALUES
      ('a', NULL, 10, NULL, 0), ('b', NULL, 11, NULL, 1), ('c', 1, 12, 'added', 5), ('d', 1, 13, 'added', 5)`,
  )
  // Keys are given by scene, then by descending order, then by descending id. Global mappings have
  // a NULL scene, which sorts first: "b" with order 1 gets a0 and "a" with 0 gets a1. "d" and "c"
  // both have order 5, so the ids decide: "d" gets a2 and "c" gets a3.
  expect(await rowsOf(database, 'rules')).toEqual([
    [10n, null, 'DOMAIN_SUFFIX', 'example.com', 'PROXY', null, null, 0n, 0n, 'a1'],
    [11n, null, 'IP_CIDR', '10.0.0.0/8', 'DIRECT', null, null, 1n, 1n, 'a0'],
    [12n, 1n, 'RULE_SET', null, 'REJECT', 'ads', null, 0n, 0n, 'a3'],
    [13n, 1n, 'SUB_RULE', '(DST-PORT,80)', null, null, 'web', 0n, 0n, 'a2'],
  ])
  // The type is derived from the URL: an empty one makes a file profile, any other a URL profile.
  // The old column overwrite_type lives on as extend_type.
  const profiles = await database.rows(sql`SELECT id, type, extend_type FROM profiles`)
  expect(profiles.map((profile) => Object.values(profile))).toEqual([
    [1n, 'file', 'standard'],
    [2n, 'url', 'script'],
  ])
  // This index is created with a new file only; a migration adds just the three it names.
  expect(
    await database.rows(sql`SELECT name FROM sqlite_schema WHERE name = 'last_accessed_url'`),
  ).toEqual([])
})

// Marked 1 or 0, the file also goes through the step that converts rules of version 1. That step
// must leave it alone: "value" is gone from rules, and one text sort key is enough to keep the
// existing order. Mark 0 doesn't count as a new file here, because profiles exists.
test.each([16, 1, 0])('version 16, marked %i: gives rules to profiles', async (version) => {
  const database = openOld(
    version,
    `${version16};
    INSERT INTO profiles (id, label, url, extend_type, match_target, auto_update_duration_millis, auto_update,
      selected_map, unfold_set)
    VALUES
      (1, 'Home', '', 'standard', 'Auto', 1, 0, '{}', '[]'),
      (2, 'Line', '', 'script', 'Auto', 1, 0, '{}', '[]'),
      (3, 'Mine', '', 'custom', 'Auto', 1, 0, '{}', '[]');
    INSERT INTO rules (id, rule_action, content) VALUES
      (10, 'DOMAIN', 'of all, and of Home'), (11, 'DOMAIN', 'of all'), (12, 'DOMAIN', 'of Line, then of Home'),
      (13, 'DOMAIN', 'of Mine'), (14, 'DOMAIN', 'left out only'), (15, 'DOMAIN', 'of nobody'),
      (16, 'DOMAIN', 'of a deleted profile');
    INSERT INTO profile_rule_mapping VALUES
      ('a', 1, 10, 'added', 'a0'), ('b', NULL, 10, NULL, 'a5'), ('c', NULL, 11, NULL, 'a4'),
      ('d', 1, 12, 'added', 'a3'), ('e', 2, 12, 'added', 'a1'), ('f', 3, 13, 'added', 'a0'),
      ('g', 1, 14, 'disabled', NULL), ('h', 1, 11, 'disabled', NULL), ('i', 3, 11, 'disabled', NULL),
      ('j', 9, 16, 'added', 'a0'), ('k', 9, 11, 'disabled', NULL), ('l', NULL, 15, 'added', 'a0');
    INSERT INTO custom_proxies VALUES (20, NULL, '{"name":"ours"}', 'a0'), (21, 1, '{"name":"of Home"}', 'a1');
    INSERT INTO proxy_groups VALUES (30, 1, 'Auto')`,
  )
  const rule = (id: bigint, profile: bigint | null, content: string, order: string) => [
    id,
    profile,
    'DOMAIN',
    content,
    null,
    null,
    null,
    0n,
    0n,
    order,
  ]
  // Rule 10 keeps its global mapping with a5, although Home's a0 sorts earlier. Rule 12 has no
  // global one, so Line's a1 wins over Home's a3. The others go: 13 belongs to a custom profile,
  // 14 is only disabled, 15 is marked as added but has no profile, and the profile of 16 doesn't
  // exist.
  expect(await rowsOf(database, 'rules')).toEqual([
    rule(10n, null, 'of all, and of Home', 'a5'),
    rule(11n, null, 'of all', 'a4'),
    rule(12n, 2n, 'of Line, then of Home', 'a1'),
  ])
  // Profile 3 was custom, so both remaining global rules are disabled for it. Its own entry for
  // rule 11 yields the same pair, which the UNION merges; twice, it would break the primary key.
  // The entries for the deleted rule 14 and the absent profile 9 are dropped.
  expect(await rowsOf(database, 'disabled_rules')).toEqual([
    [1n, 11n],
    [3n, 10n],
    [3n, 11n],
  ])
  // Proxy 21 belonged to a profile and is deleted. The last value is empty_options, a column added
  // later.
  expect(await rowsOf(database, 'custom_proxies')).toEqual([[20n, '{"name":"ours"}', 'a0', null]])
  // Groups of this age are dropped with their table, not converted.
  expect(await rowsOf(database, 'proxy_groups')).toEqual([])
  const profiles = await database.rows(sql`SELECT id, extend_type, match_target FROM profiles`)
  // Only the profile whose extension kind was replaced loses its match_target.
  expect(profiles.map((profile) => Object.values(profile))).toEqual([
    [1n, 'standard', 'Auto'],
    [2n, 'script', 'Auto'],
    [3n, 'standard', null],
  ])
})

/**
 * Each group option still has a column of its own. Tables left out here, such as rules, are
 * created during the upgrade.
 */
const version17 = `
  CREATE TABLE profiles (id INTEGER NOT NULL PRIMARY KEY, type TEXT NOT NULL, label TEXT NOT NULL,
    current_group_name TEXT, url TEXT NOT NULL, last_update_date INTEGER, extend_type TEXT NOT NULL, script_id INTEGER,
    match_target TEXT, auto_update_duration_millis INTEGER NOT NULL, subscription_info TEXT,
    auto_update INTEGER NOT NULL, selected_map TEXT NOT NULL, unfold_set TEXT NOT NULL, "order" INTEGER, overrides TEXT);
  CREATE TABLE proxy_groups (id INTEGER NOT NULL PRIMARY KEY,
    profile_id INTEGER NOT NULL REFERENCES profiles (id) ON DELETE CASCADE, name TEXT NOT NULL, type TEXT NOT NULL,
    proxies TEXT, use TEXT, interval INTEGER, lazy INTEGER, url TEXT, timeout INTEGER, max_failed_times INTEGER,
    disable_u_d_p INTEGER, filter TEXT, hidden INTEGER, include_all INTEGER, "order" TEXT);
  CREATE INDEX idx_proxy_groups_profile_order ON proxy_groups (profile_id, "order")`

test('version 17: keeps the options of groups together', async () => {
  const database = openOld(
    17,
    `${version17};
    INSERT INTO profiles (id, type, label, url, extend_type, auto_update_duration_millis, auto_update, selected_map,
      unfold_set) VALUES (1, 'custom', 'Mine', '', 'standard', 1, 0, '{}', '[]');
    INSERT INTO proxy_groups (id, profile_id, name, type, proxies, "order") VALUES (10, 1, 'A', 'select', '["B"]', 'a0');
    INSERT INTO proxy_groups VALUES (11, 1, 'B', 'url-test', NULL, '["Line"]', 300, 2, 'https://a.example', NULL, 5, 0,
      'a "b"', NULL, 1, NULL)`,
  )
  // The keys follow the list of options in the migration, not the columns of the old table. A lazy
  // value of 2 reads as true and a disable_u_d_p of 0 as false, while timeout and hidden are NULL
  // and leave no key.
  const options =
    '{"url":"https://a.example","interval":300,"max-failed-times":5,"filter":"a \\"b\\"",' +
    '"lazy":true,"disable-udp":false,"include-all":true}'
  expect(await rowsOf(database, 'proxy_groups')).toEqual([
    [10n, 1n, 'A', 'select', '["B"]', null, '{}', 'a0'],
    [11n, 1n, 'B', 'url-test', null, '["Line"]', options, null],
  ])
})

/** The columns of each table, and the names of all indexes. */
async function schemaOf(database: Database) {
  // Sorting by name makes the position of columns irrelevant: one added to an existing table comes
  // last there, but may stand in the middle of a new table.
  const columns = await database.rows(sql`
    SELECT tables.name AS "table", columns.name, columns.type, "notnull", dflt_value, pk
    FROM sqlite_schema AS tables, pragma_table_info(tables.name) AS columns WHERE tables.type = 'table'
    ORDER BY 1, 2`)
  // Indexes that SQLite makes by itself for primary keys have no SQL text, so this leaves them
  // out.
  const indexes = await database.rows(sql`
    SELECT name FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL ORDER BY name`)
  return { columns, indexes: indexes.map(({ name }) => name) }
}

test.each([
  [1, version1],
  [16, version16],
  [17, version17],
])('a file of version %i gets the columns of a new one', async (version, contents) => {
  const { columns, indexes } = await schemaOf(new Database(testDevice().database))
  // The names are sorted, so this one comes after those that start with "idx". Removing it leaves
  // the indexes that an upgraded file must have too.
  expect(indexes.pop()).toBe('last_accessed_url')
  expect(await schemaOf(openOld(version, contents))).toEqual({ columns, indexes })
})

test('a file that is further than its version says loses nothing', async () => {
  const file = testDevice().database
  const database = new Database(file)
  await database.run(sql`
    INSERT INTO profiles (id, type, label, url, extend_type, auto_update_duration_millis, auto_update, selected_map,
      unfold_set) VALUES (1, 'custom', 'Mine', '', 'standard', 1, 0, '{}', '[]')`)
  await database.run(sql`INSERT INTO rules (id, profile_id, rule_action) VALUES (10, 1, 'DOMAIN')`)
  await database.run(sql`
    INSERT INTO proxy_groups (id, profile_id, name, type, definition) VALUES (20, 1, 'A', 'select', '{"lazy":true}')`)
  const tables = ['profiles', 'rules', 'proxy_groups']
  const before = await Promise.all(tables.map((table) => rowsOf(database, table)))
  // Lowering the number makes the next opening run the steps again on a file that already has
  // their results, such as the "definition" of groups.
  await database.run(sql`PRAGMA user_version = 1`)

  const reopened = new Database(file)
  expect(await Promise.all(tables.map((table) => rowsOf(reopened, table)))).toEqual(before)
  expect(await reopened.rows(sql`PRAGMA user_version`)).toEqual([
    { user_version: BigInt(schemaVersion) },
  ])
})

test('an upgrade that fails changes nothing', async () => {
  // The old mitm_modules has no last_update_time, which the current table requires without a
  // default. Its rebuild is the last step, so the failure comes after proxy_groups has been
  // converted, and that change has to be undone too.
  const dataFolder = writeOld(
    17,
    `${version17}; CREATE TABLE mitm_modules (id INTEGER, name TEXT); INSERT INTO mitm_modules VALUES (1, 'Old')`,
  )
  const database = new Database(testDevice({ dataFolder }).database)
  // Creating the Database doesn't throw; the failed upgrade surfaces in the first query.
  await expect(rowsOf(database, 'profiles')).rejects.toThrow('NOT NULL constraint failed')
  // Opened with plain SQLite, because Database would try to upgrade the file again.
  const file = new DatabaseSync(join(dataFolder, 'database.sqlite'))
  expect(file.prepare('SELECT name FROM mitm_modules').all()).toEqual([{ name: 'Old' }])
  // The table is empty, but the query would throw if the column "lazy" were gone, so an empty
  // result proves that the old layout is back.
  expect(file.prepare('SELECT lazy FROM proxy_groups').all()).toEqual([])
  expect(file.prepare('PRAGMA user_version').get()).toEqual({ user_version: 17 })
  file.close()
})
