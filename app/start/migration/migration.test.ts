/*
 * Runs the migration against a test device and a database, and checks both what it returns and
 * what it leaves in the preferences, tables and files. The tests put settings in place with store,
 * call run once per simulated start, and read the result back through storedConfig and versions.
 * They cover the first layout, core settings kept under their own key, the numbered upgrade steps,
 * passwords in plain text and data of a newer version.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Device } from '../../../device/device.ts'
import type { PreferenceStore } from '../../../device/preference-store.ts'
import { testDevice } from '../../../host/testing/test-device.ts'
import { AppPath } from '../../common/machine/app-path.ts'
import { Preferences } from '../../common/machine/preferences.ts'
import { preparePasswords } from '../../common/machine/stored-password.ts'
import { type JsonObject, parseJson, stringifyJson } from '../../common/records/json.ts'
import { Database } from '../../database/database.ts'
import { queryProfiles } from '../../profiles/profiles-table.ts'
import { queryAddedRules, queryGlobalRules } from '../../profiles/rules/rules-table.ts'
import { queryScripts } from '../../profiles/scripts/scripts-table.ts'
import { Config, realFromJson } from '../../settings/config.ts'
import { Migration } from './migration.ts'

let device: Device
let appPath: AppPath
let database: Database
// Each test gets its own device and database. Several calls of run within a test share them, which
// is what makes a second call act like a later start.
beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  device = testDevice()
  await preparePasswords(device.system)
  appPath = new AppPath(await device.system.directories())
  database = new Database(device.database)
})

/** Runs the migration as the next start of the app would. */
const run = (store = device.preferences) =>
  new Migration(new Preferences(store), database, appPath, device.files).run()

/**
 * Numbers are stored as integers, as the version keys need, and objects as JSON text. Keys that
 * are not named keep their value from an earlier run.
 */
async function store(values: Record<string, JsonObject | number>): Promise<void> {
  for (const [key, value] of Object.entries(values)) {
    if (typeof value === 'number') await device.preferences.setInteger(key, value)
    else await device.preferences.setText(key, stringifyJson(value))
  }
}

/**
 * Reads strictly, so that damage in the saved settings fails the test instead of being replaced by
 * defaults.
 */
async function storedConfig(): Promise<Config> {
  const text = await device.preferences.getText('config')
  return Config.strictFromJson(parseJson(text ?? ''))
}

/**
 * Gives the layout version, then the number of the last upgrade step. [1, 6] means converted, with
 * all six steps accounted for; a key that was never set gives undefined.
 */
const versions = () =>
  Promise.all(['version', 'upgradeVersion'].map((key) => device.preferences.getInteger(key)))

/**
 * The usual settings in their stored form. A change replaces a whole top-level field, so a nested
 * one has to be spread by the caller.
 */
const present = (changes: Partial<Config> = {}) =>
  Config.toJson({ ...realFromJson(null), ...changes })

// Nothing is stored, so no upgrade step runs, yet the number of the last one is saved. Otherwise
// the next start would take these settings for old ones and apply all steps.
test('a new app begins with the usual settings, and has nothing to catch up on', async () => {
  expect(await run()).toEqual(realFromJson(null))
  expect(await storedConfig()).toEqual(realFromJson(null))
  expect(await versions()).toEqual([1, 6])
})

/**
 * The key proxiesStyle is what marks this as the first layout. Two details are damaged on purpose:
 * p1 has an unreadable date, and p2 disables a rule that does not exist. Neither may cost the
 * profile.
 */
const legacy: JsonObject = {
  currentProfileId: 'p2',
  proxiesStyle: { layout: 'tight' },
  appSetting: { locale: 'fr', recoveryStrategy: 'override' },
  dav: { uri: 'https://dav.example', user: 'me', password: 'plain' },
  isAccessControl: true,
  accessControl: { acceptList: ['com.example'] },
  vpnProps: { ipv6: true },
  scripts: [{ id: 's1', label: 'Mine', content: 'main()' }],
  rules: [
    { id: 'r1', value: 'DOMAIN,a.example,DIRECT' },
    { id: 'r2', value: 'DOMAIN,b.example,DIRECT' },
  ],
  profiles: [
    { id: 'p1', label: 'File', autoUpdateDuration: 86_400_000_000, lastUpdateDate: 'yesterday' },
    {
      id: 'p2',
      label: 'Home',
      url: 'https://sub.example',
      autoUpdateDuration: 3_600_000_000,
      overwrite: {
        type: 'script',
        scriptOverwrite: { scriptId: 's1' },
        standardOverwrite: {
          addedRules: [{ id: 'r3', value: 'DOMAIN,c.example,DIRECT' }],
          disabledRuleIds: ['r1', 'gone'],
        },
      },
    },
  ],
}

test('settings of the first version are migrated once, however often the start is interrupted', async () => {
  await store({ config: legacy, clash_config: { 'mixed-port': 7777 } })
  await device.files.write(appPath.getProfilePath('p2'), 'proxies: []')
  // Fails only for the settings themselves. The new ids can still be saved, so the interruption
  // falls after the database has been filled and before the version is set.
  const fullDisk: PreferenceStore = {
    ...device.preferences,
    async setText(key, value) {
      if (key === 'config') throw new Error('The disk is full')
      await device.preferences.setText(key, value)
    },
  }
  await expect(run(fullDisk)).rejects.toThrow('Failed to save migrated preferences')

  // The version is still unset, so this run converts the same document again, with the ids that
  // the failed run saved.
  const config = await run()
  const [file, home] = await database.get(queryProfiles())
  const [script] = await database.get(queryScripts())
  // Two profiles, not four: the second run wrote the same rows again.
  expect(await database.get(queryProfiles())).toHaveLength(2)
  expect(file).toMatchObject({ label: 'File', type: 'file', extendType: 'standard' })
  expect(home).toMatchObject({ label: 'Home', type: 'url', extendType: 'script' })
  expect(home?.scriptId).toBe(script?.id)
  expect(await device.files.readText(appPath.getScriptPath(`${script?.id}`))).toBe('main()')
  expect(await device.files.readText(appPath.getProfilePath(`${home?.id}`))).toBe('proxies: []')
  const contents = (rules: readonly { content: string | null }[]) =>
    rules.map(({ content }) => content)
  expect(contents(await database.get(queryGlobalRules()))).toEqual(['a.example', 'b.example'])
  // The profile's own rule comes first, then the global ones except a.example, since p2 disables
  // r1.
  expect(contents(await database.get(queryAddedRules(home?.id ?? 0n)))).toEqual([
    'c.example',
    'b.example',
  ])

  expect(config).toMatchObject({
    currentProfileId: home?.id,
    appSettingProps: { locale: 'fr', restoreStrategy: 'override' },
    davProps: { password: 'plain' },
    proxiesStyleProps: { layout: 'tight' },
    vpnProps: { ipv6: true, accessControlProps: { enable: true, acceptList: ['com.example'] } },
    patchClashConfig: { mixedPort: 7777 },
  })
  expect(await storedConfig()).toEqual(config)
  // The returned settings hold the password as typed, while the stored text must not.
  expect(await device.preferences.getText('config')).not.toContain('plain')
  expect(await versions()).toEqual([1, 6])
  expect(await device.preferences.getText('clash_config')).toBeUndefined()
  // Version 1 and step 6 are stored by now, so this run only reads.
  expect(await run()).toEqual(config)
})

test('core settings that were kept apart join the others, unless those have their own', async () => {
  // Leaves the core settings out, so that the separate ones are the only source of the port.
  const { patchClashConfig: _, ...rest } = present()
  await store({ config: rest, clash_config: { 'mixed-port': 7777 } })
  expect((await run()).patchClashConfig.mixedPort).toBe(7777)

  // The first run has set version 1, and only 0 makes the next one convert again. These settings
  // have their own core settings, which win, so the port is 7890 and not 7777. The separate ones
  // are cleared all the same.
  await store({ config: present(), clash_config: { 'mixed-port': 7777 }, version: 0 })
  expect((await run()).patchClashConfig.mixedPort).toBe(7890)
  expect(await device.preferences.getText('clash_config')).toBeUndefined()
})

test('each version catches up on the steps that came after it', async () => {
  const { themeProps, patchClashConfig } = realFromJson(null)
  // Each value is one that some step changes, so the result shows which steps have run.
  const old = present({
    themeProps: {
      ...themeProps,
      primaryColor: 0xffff9500,
      primaryColors: [0xffff3b30, 0xff123456, 0xffff383c],
      liquidGlass: 'standard',
      sidebarBlur: true,
    },
    patchClashConfig: {
      ...patchClashConfig,
      geoAutoUpdate: false,
      unifiedDelay: false,
      generalOverrideKeys: new Set(['ipv6']),
    },
  })
  // Version 1 skips the conversion, and the steps up to the given number count as done.
  const upgradedFrom = async (upgradeVersion: number) => {
    await store({ config: old, version: 1, upgradeVersion })
    const config = await run()
    expect(await storedConfig()).toEqual(config)
    return config
  }
  // All steps run. The first resets the colours, so the later replacement of system colours does
  // not see the orange stored here.
  expect((await upgradedFrom(0)).themeProps).toMatchObject({
    primaryColor: 0xfff47735,
    primaryColors: themeProps.primaryColors,
    liquidGlass: 'ultra',
  })
  // Steps 3 to 6 run. 0xffff9500 becomes 0xffff8d28, and 0xffff3b30 becomes 0xffff383c, which is
  // in the list already, so three colours shrink to two. The glass look keeps its name, as step 2
  // counts as done.
  expect((await upgradedFrom(2)).themeProps).toMatchObject({
    primaryColor: 0xffff8d28,
    primaryColors: [0xffff383c, 0xff123456],
    liquidGlass: 'standard',
    sidebarBlur: false,
  })
  expect((await upgradedFrom(4)).themeProps.sidebarBlur).toBe(true)
  // Only step 6 runs: geoAutoUpdate stays false, and the new override key joins the existing one.
  expect((await upgradedFrom(5)).patchClashConfig).toMatchObject({
    geoAutoUpdate: false,
    unifiedDelay: true,
    generalOverrideKeys: new Set(['ipv6', 'unifiedDelay']),
  })
  expect(await versions()).toEqual([1, 6])
})

test('present settings are only written to hide a password that stands there as it was typed', async () => {
  const server = { uri: 'https://dav.example', user: 'me', password: 'plain', fileName: 'a.zip' }
  // With version 1 and step 6, neither the conversion nor an upgrade has a reason to save. That
  // leaves the password as the only one.
  await store({ config: { ...present(), davProps: server }, version: 1, upgradeVersion: 6 })
  expect((await run()).davProps).toEqual(server)
  expect((await storedConfig()).davProps).toEqual(server)
  expect(await device.preferences.getText('config')).not.toContain('plain')

  // The spy starts after the first run, which has already rewritten the password. The stored text
  // now differs from the password it stands for, so there is nothing left to save.
  const setText = vi.spyOn(device.preferences, 'setText')
  await run()
  expect(setText).not.toHaveBeenCalled()
})

test('the data of a newer version is left alone', async () => {
  await store({ config: present(), version: 2 })
  await expect(run()).rejects.toThrow('Local data version 2 is newer than 1.')
  // The run stops before any upgrade step, so the second number was never set.
  expect(await versions()).toEqual([2, undefined])
})
