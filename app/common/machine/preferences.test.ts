import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder, testDevice } from '../../../host/testing/test-device.ts'
import { watchWarnings } from '../log/testing/watch-warnings.ts'
import { Preferences } from './preferences.ts'

test('gives back what was stored, and defaults for what was not', async () => {
  const preferences = new Preferences(testDevice().preferences)
  expect(await preferences.getConfigMap()).toBeUndefined()
  expect(await preferences.getVersion()).toBe(0)
  expect(await preferences.getUpgradeVersion()).toBe(0)

  const profile = 1234567890123456789n
  expect(await preferences.saveConfig({ currentProfileId: profile })).toBe(true)
  await preferences.setVersion()
  await preferences.setUpgradeVersion(6)
  await preferences.saveBootRecord({ failures: 2 })
  await preferences.saveAppliedConfigMd5('digest')
  expect(await preferences.getConfigMap()).toEqual({ currentProfileId: profile })
  expect(await preferences.getVersion()).toBe(1)
  expect(await preferences.getUpgradeVersion()).toBe(6)
  expect(await preferences.getBootRecord((record) => record.failures)).toBe(2)
  expect(await preferences.getAppliedConfigMd5()).toBe('digest')

  await preferences.saveAppliedConfigMd5(undefined)
  expect(await preferences.getAppliedConfigMd5()).toBeUndefined()
})

test('what is not a document is logged and counts as missing', async () => {
  const { preferences: store } = testDevice()
  const preferences = new Preferences(store)
  const warnings = watchWarnings()
  await store.setText('config', '[]')
  await store.setText('clash_config', '{"mode":')
  expect(await preferences.getConfigMap()).toBeUndefined()
  expect(await preferences.getClashConfigMap()).toBeUndefined()
  expect(warnings).toEqual([
    expect.stringMatching(/^getConfigMap error UnreadableError/),
    expect.stringMatching(/^getClashConfigMap error SyntaxError/),
  ])
  // Copied, because the next save overwrites the settings.
  expect(await store.getText('unreadable_config')).toBe('[]')
})

test('a store that could not be opened reads as empty and is never written', async () => {
  const dataFolder = temporaryFolder()
  const file = join(dataFolder, 'preferences.json')
  writeFileSync(file, '{"config":')
  const warnings = watchWarnings()
  const preferences = new Preferences(testDevice({ dataFolder }).preferences)

  expect(await preferences.isInit()).toBe(false)
  writeFileSync(file, '{"version":1}')
  expect(await preferences.saveConfig({})).toBe(false)
  expect(await preferences.getVersion()).toBe(0)
  expect(await testDevice({ dataFolder }).preferences.getInteger('version')).toBe(1)
  expect(warnings).toHaveLength(1)
})
