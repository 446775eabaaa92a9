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
 * Gives the stored settings, whichever version of the app left them, and stores what it had to change. What the first
 * versions kept beside their settings moves into the database.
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

  /** Brings settings from before there was a version into the present layout. */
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

  /** Gives the settings that remain. */
  async #moveIntoDatabase(document: JsonObject): Promise<JsonObject> {
    // Hardly any start needs these.
    const { legacyIds, oldToNowTask } = await import('./legacy-settings.ts')
    const { restoreMigrationData } = await import('../../profiles/stored/restore-migration-data.ts')
    const newIds = await this.#settleIds(legacyIds(document))
    const { configMap, ...data } = await oldToNowTask(document, newIds, this.#appPath, this.#files)
    await restoreMigrationData(this.#database, data)
    return configMap
  }

  /** Keeps the new ids first: when this start is cut short, the next one writes the same rows and not second ones. */
  async #settleIds(formerIds: readonly string[]): Promise<ReadonlyMap<string, bigint>> {
    const settled = await this.#preferences.getMigrationIds()
    const newIds = new Map(formerIds.map((id) => [id, settled?.get(id) ?? snowflake.id]))
    if (!(await this.#preferences.saveMigrationIds(newIds))) throw new Error(notSaved)
    return newIds
  }

  /** Applies the steps that are new since the settings were stored; a new app has nothing to catch up on. */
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

/** Whether the settings are of the first layout. */
const isLegacy = (document: JsonObject): boolean => 'proxiesStyle' in document

/** Nothing when the settings are of the first layout, although they have a version. */
function readPresent(document: JsonObject | undefined): Config | undefined {
  if (!document || !isLegacy(document)) return realFromJson(document)
  try {
    return Config.strictFromJson(document)
  } catch (error) {
    if (error instanceof UnreadableError) return undefined
    throw error
  }
}

/** Whether a password still stands in the settings as it was typed. The next save hides it. */
function hasPlainPassword(document: JsonObject | undefined, config: Config): boolean {
  const server = document?.davProps ?? document?.dav
  const password = isObject(server) && server.password
  return !!password && password === config.davProps?.password
}
