import type { Files } from '../../../device/files.ts'
import { NewerDataException } from '../../common/exceptions.ts'
import { snowflake } from '../../common/ids/snowflake.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import type { Preferences } from '../../common/machine/preferences.ts'
import { isObject, type JsonObject } from '../../common/records/json.ts'
import { UnreadableError } from '../../common/records/kind.ts'
import { sameContent } from '../../common/records/same-content.ts'
import type { Database } from '../../database/database.ts'
import { Config, realFromJson } from '../../settings/config.ts'
import { lastUpgradeStep, upgradeSettings } from './upgrade-steps.ts'

/**
 * Reads the settings of any earlier version of the app, upgrades them, and saves the changes. Profiles, scripts and
 * rules, which the first versions stored in the settings, move into the database.
 */
export class Migration {
  readonly #preferences: Preferences
  readonly #database: Database
  readonly #appPath: AppPath
  readonly #files: Files

  constructor(preferences: Preferences, database: Database, appPath: AppPath, files: Files) {
    this.#preferences = preferences
    this.#database = database
    this.#appPath = appPath
    this.#files = files
  }

  async run(): Promise<Config> {
    const document = await this.#preferences.getConfigMap()
    const config = await this.#migrate(document)
    return this.#upgrade(config, document !== undefined)
  }

  async #migrate(document: JsonObject | undefined): Promise<Config> {
    const version = await this.#preferences.getVersion()
    if (version > 1) throw new NewerDataException(`Local data version ${version} is newer than 1.`)
    const config = version === 1 && readPresent(document)
    if (!config) return this.#convert(document)
    if (hasPlainPassword(document, config) && !(await this.#save(config))) {
      throw new Error('Failed to obfuscate the legacy WebDAV password')
    }
    return config
  }

  /** Converts settings without a version number to the present layout. */
  async #convert(document: JsonObject | undefined): Promise<Config> {
    const preferences = this.#preferences
    const coreSettings = await preferences.getClashConfigMap()
    const apart = coreSettings && { patchClashConfig: coreSettings }
    const settings =
      document && isLegacy(document)
        ? await this.#moveIntoDatabase({ ...document, ...apart })
        : (document ?? apart) && { ...apart, ...document }
    const config = realFromJson(settings)
    if (await this.#save(config)) {
      if (coreSettings) await preferences.clearClashConfig()
      await preferences.setVersion()
      await preferences.saveMigrationIds(undefined)
    } else if (settings) {
      throw new Error(notSaved)
    }
    return config
  }

  /** Moves the items into the database, and returns the remaining settings. */
  async #moveIntoDatabase(document: JsonObject): Promise<JsonObject> {
    // Loaded on demand, since hardly any start needs these modules.
    const { legacyIds, oldToNowTask } = await import('./legacy-settings.ts')
    const { restoreMigrationData } = await import('../../profiles/stored/restore-migration-data.ts')
    const newIds = await this.#settleIds(legacyIds(document))
    const { configMap, ...data } = await oldToNowTask(document, newIds, this.#appPath, this.#files)
    await restoreMigrationData(this.#database, data)
    return configMap
  }

  /** Saves the new ids first. After an interruption, the next start then writes the same rows instead of duplicates. */
  async #settleIds(formerIds: readonly string[]): Promise<ReadonlyMap<string, bigint>> {
    const settled = await this.#preferences.getMigrationIds()
    const newIds = new Map(formerIds.map((id) => [id, settled?.get(id) ?? snowflake.id]))
    if (!(await this.#preferences.saveMigrationIds(newIds))) throw new Error(notSaved)
    return newIds
  }

  /** Applies the upgrade steps that are newer than the stored settings. A new installation needs none. */
  async #upgrade(config: Config, wasStored: boolean): Promise<Config> {
    const lastApplied = await this.#preferences.getUpgradeVersion()
    if (lastApplied >= lastUpgradeStep) return config
    const upgraded = wasStored ? upgradeSettings(config, lastApplied) : config
    if (!sameContent(upgraded, config) && !(await this.#save(upgraded))) return config
    await this.#preferences.setUpgradeVersion(lastUpgradeStep)
    return upgraded
  }

  #save(config: Config): Promise<boolean> {
    return this.#preferences.saveConfig(Config.toJson(config))
  }
}

const notSaved = 'Failed to save migrated preferences'

/** Whether the settings have the first version's layout. */
const isLegacy = (document: JsonObject): boolean => 'proxiesStyle' in document

/** Reads settings with a version number; undefined if they have the first layout all the same. */
function readPresent(document: JsonObject | undefined): Config | undefined {
  if (!document || !isLegacy(document)) return realFromJson(document)
  try {
    return Config.strictFromJson(document)
  } catch (error) {
    if (error instanceof UnreadableError) return undefined
    throw error
  }
}

/** Whether the settings contain a plain-text password, which saving them obfuscates. */
function hasPlainPassword(document: JsonObject | undefined, config: Config): boolean {
  const server = document?.davProps ?? document?.dav
  const password = isObject(server) && server.password
  return !!password && password === config.davProps?.password
}
