import type { Files } from '../../../device/files.ts'
import type { Directories } from '../../../device/system.ts'
import { uniqueId } from '../ids/unique-id.ts'

/** The paths of the app's files. */
export class AppPath {
  readonly #directories: Directories

  constructor(directories: Directories) {
    this.#directories = directories
  }

  get homeDirPath(): string {
    return this.#directories.data
  }

  get databasePath(): string {
    return `${this.homeDirPath}/database.sqlite`
  }

  get sharedPreferencesPath(): string {
    return this.#directories.preferencesFile
  }

  get profilesPath(): string {
    return `${this.homeDirPath}/profiles`
  }

  getProfilePath(id: string): string {
    return `${this.profilesPath}/${id}.yaml`
  }

  getProvidersRootPath(): string {
    return `${this.profilesPath}/providers`
  }

  getProviderDirPath(profileId: bigint, kind: ProviderDirectory): string {
    return `${this.getProvidersRootPath()}/${profileId}/${kind}`
  }

  /** The configuration that the app has built for the core. */
  get configFilePath(): string {
    return `${this.homeDirPath}/config.yaml`
  }

  get providerCacheRootPath(): string {
    return `${this.homeDirPath}/providers`
  }

  get ruleProviderCacheDirPath(): string {
    return `${this.providerCacheRootPath}/rules`
  }

  getProviderCachePath(fileName: string): string {
    return `${this.ruleProviderCacheDirPath}/${fileName}`
  }

  get scriptsDirPath(): string {
    return `${this.homeDirPath}/scripts`
  }

  getScriptPath(id: string): string {
    return `${this.scriptsDirPath}/${id}.js`
  }

  /** A new unique path with each call. */
  tempFilePath(): string {
    return `${this.#directories.temporary}/temp${uniqueId()}`
  }

  get downloadDirPath(): string {
    return this.#directories.downloads ?? this.homeDirPath
  }

  /** A folder for files that can be downloaded again at any time. */
  get downloadCachePath(): string {
    return `${this.homeDirPath}/download-cache`
  }

  /** Where a person or an installer may put a signed configuration of the service. */
  get platformConfigPath(): string {
    return `${this.homeDirPath}/platform.json`
  }

  get acceptedPlatformConfigPath(): string {
    return `${this.homeDirPath}/platform.accepted.json`
  }

  get platformConfigLockPath(): string {
    return `${this.homeDirPath}/platform-config.lock`
  }

  get platformDiscoveryPath(): string {
    return `${this.homeDirPath}/platform-discovery`
  }

  get updateDirPath(): string {
    return `${this.downloadDirPath}/update`
  }

  async ensureProviderDirs(files: Files, profileId: bigint): Promise<void> {
    await files.makeDirectory(this.getProviderDirPath(profileId, 'proxies'))
    await files.makeDirectory(this.getProviderDirPath(profileId, 'rules'))
  }
}

export type ProviderDirectory = 'proxies' | 'rules'
