/*
 * Kills a child process with SIGKILL at random moments while it upgrades and writes old databases,
 * then checks that each file is wholly old or wholly new. One old file is copied into three
 * folders before each of the six kills. Messages from the child time the kill, and a set collects
 * the states found.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { copyFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../host/testing/test-device.ts'

const writer = fileURLToPath(new URL('testing/endless-writer.ts', import.meta.url))
const fileIn = (folder: string) => join(folder, 'database.sqlite')

/** A file of version 1 with 2000 rules, all alike. */
function writeOldFile(folder: string): void {
  const file = new DatabaseSync(fileIn(folder))
  // Mappings with neither a profile nor a scene are global, so the upgrade keeps their rules
  // instead of deleting them.
  file.exec(`
    CREATE TABLE rules (id INTEGER NOT NULL PRIMARY KEY, value TEXT NOT NULL);
    CREATE TABLE profile_rule_mapping (id INTEGER PRIMARY KEY, profile_id INTEGER, rule_id INTEGER NOT NULL, scene TEXT,
      "order" INTEGER);
    WITH RECURSIVE numbers (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM numbers WHERE id < 2000)
      INSERT INTO rules SELECT id, 'DOMAIN,0,DIRECT' FROM numbers;
    INSERT INTO profile_rule_mapping SELECT id, NULL, id, NULL, id FROM rules;
    PRAGMA user_version = 1`)
  file.close()
}

/** Returns whether the schema is old or new, with two counts that reveal a partly written change. */
function contentsOf(folder: string): string {
  const file = new DatabaseSync(fileIn(folder))
  const read = (query: string) => Object.values(file.prepare(query).get() ?? {}).join()
  const isOld = read('PRAGMA user_version') === '1'
  // A half-upgraded file still marked 1 can't pass as old: the query throws if rules has lost
  // "value", and the second count falls below 2000 once orders are text keys.
  const contents = isOld
    ? read(
        'SELECT count(value), (SELECT count(*) FROM profile_rule_mapping WHERE "order" = id) FROM rules',
      )
    : read('SELECT count(*), count(DISTINCT content) FROM rules')
  file.close()
  return `${isOld ? 'old' : 'new'}: ${contents}`
}

test('killed while it upgrades or writes, it leaves the old state or the new one', async () => {
  const original = temporaryFolder()
  writeOldFile(original)
  const old = contentsOf(original)
  expect(old).toBe('old: 2000,2000')
  const folders = Array.from({ length: 3 }, temporaryFolder)
  const seen = new Set<string>()
  let opening = 0
  for (let kill = 0; kill < 6; kill++) {
    for (const folder of folders) copyFileSync(fileIn(original), fileIn(folder))
    const app = fork(writer, folders, { stdio: ['ignore', 'ignore', 'inherit', 'ipc'] })
    await once(app, 'message')
    const start = performance.now()
    const isWriting = kill % 2 === 0
    if (isWriting) await once(app, 'message')
    // The first round waits for both messages and sets this; later rounds reuse it as the upper
    // limit of their random delay.
    opening ||= performance.now() - start
    await wait(Math.random() * opening)
    app.kill('SIGKILL')
    await once(app, 'exit')
    for (const folder of folders) seen.add(contentsOf(folder))
  }
  seen.delete(old)
  // At least one kill must find a finished upgrade. A second distinct content would mean that a
  // write was applied to some rules only.
  expect([...seen]).toEqual(['new: 2000,1'])
})
