import type { Files } from '../../../device/files.ts'
import { isAgeEncrypted } from '../../common/encodings/age-file.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import type { JsonObject } from '../../common/records/json.ts'
import { writeYaml } from '../../common/records/write-yaml.ts'
import type { RawProfile } from '../configuration/raw-profile.ts'
import type { ComputeGroupsState } from '../groups/compute-groups-state.ts'
import type { Group } from '../groups/group.ts'
import { toGroups } from '../groups/to-groups.ts'
import type { CoreHandlerInterface } from './handler-interface.ts'
import type { ProfileBase } from './profile-base.ts'
import type { SetupParams } from './setup-params.ts'

/** Operations that need several calls to the core, or its files. */
export class CoreController {
  readonly #core: CoreHandlerInterface
  readonly #files: Files
  readonly #appPath: AppPath

  constructor(core: CoreHandlerInterface, files: Files, appPath: AppPath) {
    this.#core = core
    this.#files = files
    this.#appPath = appPath
  }

  async init(version: number): Promise<void> {
    const homeDir = this.#appPath.homeDirPath
    await this.#files.makeDirectory(homeDir)
    await this.#core.init({ homeDir, version: String(version) })
  }

  /**
   * Returns the error in a profile's content; undefined when it is valid. Decrypts an encrypted profile in place, and
   * converts a list of share links to a profile.
   */
  async validateProfile(path: string, ageSecretKey: string): Promise<string | undefined> {
    if (await isAgeEncrypted(this.#files, path)) {
      if (!ageSecretKey) throw new AgeSecretKeyRequiredException()
      const text = await this.#core.decryptConfig(path, ageSecretKey)
      await this.#files.writeAtomically(path, text)
    }
    const fault = await this.#core.validateConfig(path)
    if (!fault) return undefined
    const proxies = await this.#convert(path)
    if (proxies.length === 0) return fault
    await this.#files.writeAtomically(path, writeYaml({ proxies }))
    return (await this.#core.validateConfig(path)) || undefined
  }

  /** Converts a file of share links to proxies. Any other file gives none, since its error is known already. */
  async #convert(path: string): Promise<readonly JsonObject[]> {
    try {
      return await this.#core.convertProxies(path)
    } catch {
      return []
    }
  }

  async getProfileBase(profileId: bigint): Promise<{ base: ProfileBase; path: string }> {
    const path = this.#appPath.getProfilePath(String(profileId))
    return { base: await this.#core.getProfileBase(path), path }
  }

  /** The whole profile, as the core has parsed it. */
  readConfig(profileId: bigint): Promise<RawProfile> {
    return this.#core.readConfig(this.#appPath.getProfilePath(String(profileId)))
  }

  /** Sends the configuration and runs `preload` at the same time. Resolves when both have finished. */
  async setupConfig(params: SetupParams, preload?: () => Promise<unknown>): Promise<void> {
    const setup = this.#core.setupConfig(params)
    if (!preload) return await setup
    const results = await Promise.allSettled([setup, preload()])
    const errors = results.flatMap((result) =>
      result.status === 'rejected' ? [result.reason] : [],
    )
    if (errors.length > 1) throw new SetupFailure(errors)
    if (errors.length > 0) throw errors[0]
  }

  async getProxiesGroups(state: Omit<ComputeGroupsState, 'proxiesData'>): Promise<Group[]> {
    return toGroups({ ...state, proxiesData: await this.#core.getProxies() })
  }
}

/** Two failures at once: of the configuration, and of the task that ran beside it. */
class SetupFailure extends AggregateError {
  override toString(): string {
    return this.errors.map((error) => (error instanceof Error ? error.message : error)).join(' ')
  }
}

/** The profile is encrypted, and no key was given. */
export class AgeSecretKeyRequiredException extends Error {
  override readonly name = 'AgeSecretKeyRequiredException'
}
