/*
 * Checks the settings file through the `preferences` of a test device. A second device over the
 * same folder stands for the next start, so what it reads has come from disk. Damage and failed
 * writes are made on purpose, to see what remains.
 */
import { mkdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'

test('a change has reached the file when its call answers, and the next start finds it', async () => {
  const dataFolder = temporaryFolder()
  const { preferences } = testDevice({ dataFolder })
  // None of these calls is awaited: the last one answers when its change is in the file, and the
  // ones before it went first.
  void preferences.setText('config', 'overtaken')
  void preferences.setInteger('version', 1)
  void preferences.setText('gone', '')
  void preferences.remove('gone')
  await preferences.setText('config', '{}')

  const { preferences: later } = testDevice({ dataFolder })
  expect(await later.getText('config')).toBe('{}')
  expect(await later.getInteger('version')).toBe(1)
  expect(await later.getText('gone')).toBeUndefined()
  await expect(later.getInteger('config')).rejects.toMatchObject({ code: 'wrong-kind' })
  await expect(later.getText('version')).rejects.toMatchObject({ code: 'wrong-kind' })
  await later.clear()
  expect(await testDevice({ dataFolder }).preferences.getInteger('version')).toBeUndefined()
})

// JSON cut short, valid JSON that is no object, and an empty file.
test.each(['{"config": "{}', '[]', ''])('a damaged file (%j) stays as it is', async (damaged) => {
  const dataFolder = temporaryFolder()
  const file = join(dataFolder, 'preferences.json')
  writeFileSync(file, damaged)
  const { preferences } = testDevice({ dataFolder })
  await expect(preferences.open()).rejects.toMatchObject({ kind: 'platform', code: 'damaged' })
  await expect(preferences.setText('config', '{}')).rejects.toThrow(/delete it to begin/)
  await expect(preferences.clear()).rejects.toMatchObject({ code: 'damaged' })
  expect(readFileSync(file, 'utf8')).toBe(damaged)
})

test('a change that could not be written has not happened', async () => {
  const dataFolder = temporaryFolder()
  const { preferences } = testDevice({ dataFolder })
  await preferences.open()
  // A directory in the file's place makes the write fail; it comes after `open`, so the reading
  // has already succeeded.
  const inTheWay = join(dataFolder, 'preferences.json')
  mkdirSync(inTheWay)
  await expect(preferences.setText('config', '{}')).rejects.toMatchObject({ kind: 'file-system' })
  expect(await preferences.getText('config')).toBeUndefined()
  rmdirSync(inTheWay)
  await preferences.setInteger('version', 1)
  // The failed `config` has not slipped in with the next change.
  expect(readFileSync(inTheWay, 'utf8')).toBe('{"version":1}')
})
