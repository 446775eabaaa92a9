import { commonPrint, logFailure } from '../../common/log/log.ts'
import { sameContent } from '../../common/records/same-content.ts'
import { SerialTaskScheduler } from '../../common/tasks/serial-task-scheduler.ts'
import { SharedState } from '../../core/bridge/shared-state.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { selectedMapProvider } from '../../profiles/current-profile.ts'
import { realLabel } from '../../profiles/profile.ts'
import { profileProvider } from '../../profiles/profiles.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { coreControllerProvider, coreHandlerProvider } from '../../state/core.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { preferencesProvider } from '../../state/machine/preferences.ts'
import { coreActionProvider } from '../core-action.ts'
import { unappliedChangeProvider } from '../page-gone.ts'
import { sharedStateProvider } from '../shared-state.ts'
import { authorizeTun } from './authorize-tun.ts'
import { type BuiltProfile, buildProfile, emptyConfiguration } from './build-profile.ts'
import { coreOptionsProvider } from './core-options.ts'
import { findProfile } from './find-profile.ts'
import { readSetupInputs, type SetupInputs } from './setup-inputs.ts'
import { updateParamsProvider } from './setup-patch.ts'

export interface SetupOptions {
  /** Sends the configuration even if the core already has it. */
  force?: boolean
  /** Whether to leave out the mark that the lines are loading. */
  silence?: boolean
  /** Opens the connection. It is called when the configuration is sent. */
  open?: () => Promise<void>
  /** Takes each failure, which is shown as a banner otherwise. */
  onFailure?: (error: unknown) => void
}

/** "unchanged" if the core already had the configuration. After "restart", only a new core has the app's permission. */
export type SetupOutcome = 'completed' | 'unchanged' | 'failed' | 'restart'

/** Sends the current profile's configuration to the core, and remembers what the core has. */
class CoreSetup extends Notifier<void> {
  readonly #queue = new SerialTaskScheduler()
  /** The inputs of the core's current configuration; undefined while unknown. */
  #inputs: SetupInputs | undefined
  /** The digest of the core's configuration; undefined after a partial update. */
  #md5: string | undefined
  /** How long the last setup took, in milliseconds. */
  lastDuration = 0

  protected override build(): void {
    this.listen(coreStatusProvider, (status) => {
      // A new core has no configuration.
      if (status !== 'connected') this.#note()
    })
  }

  get md5(): string | undefined {
    return this.#md5
  }

  /** Restores the stored digest, if the core was configured before a page reload. */
  async recall(): Promise<void> {
    this.#md5 = await this.read(preferencesProvider).getAppliedConfigMd5()
  }

  /** Whether the core's configuration includes all current settings. */
  async isCurrent(): Promise<boolean> {
    if (!this.#inputs || this.read(unappliedChangeProvider)) return false
    // An error here occurs again when the settings are applied, and is shown then.
    const now = await readSetupInputs(this.read, this.ready).catch(() => undefined)
    return sameContent(this.#inputs, now)
  }

  /** Sends the settings that need no new configuration. A core that isn't running gets them with its configuration. */
  async update(): Promise<void> {
    if (this.read(coreStatusProvider) !== 'connected') return
    const params = this.read(updateParamsProvider)
    this.#md5 = undefined
    await this.read(preferencesProvider).saveAppliedConfigMd5(undefined)
    await this.read(coreHandlerProvider).updateConfig(params)
    if (this.#inputs) this.#inputs = { ...this.#inputs, params }
  }

  /** Applies the current profile, one call after another. Failures are shown, unless `onFailure` takes them. */
  apply(options: SetupOptions = {}): Promise<SetupOutcome> {
    return this.#queue.run(() => this.#apply(options))
  }

  async #apply(options: SetupOptions): Promise<SetupOutcome> {
    const { force = false, silence = false, open, onFailure } = options
    const { read, ready, notifier } = this
    const runner = notifier(taskRunnerProvider)
    const profile = await findProfile({ read, notifier })
    if (!this.mounted) return 'failed'
    commonPrint.log(`setup ===> ${profile ? realLabel(profile) : null}`)
    if (!(await authorizeTun({ read, notifier }))) return 'restart'

    // Signing out may delete the profile while it is applied. That failure isn't shown.
    const unlessDeleted = (error: unknown): undefined => {
      if (!profile || read(profileProvider(profile.id))) throw error
    }
    const began = performance.now()
    const build = async () => {
      const inputs = await readSetupInputs(read, ready)
      return { ...(await buildProfile(inputs, { read, notifier })), inputs }
    }
    const built = await runner.safeRun(() => build().catch(unlessDeleted), {
      title: 'build profile',
      onFailure,
    })
    const isKnown = built !== undefined && !force && built.md5 === this.#md5
    const use = async () => {
      if (!built) await this.#send(emptyConfiguration)
      else if (!isKnown) await this.#send(built, open)
      else {
        // The core may have other parameters, if a page reload has interrupted `update`.
        if (!this.#inputs) await read(coreHandlerProvider).updateConfig(built.inputs.params)
        this.#note(built)
        await open?.()
      }
      return true
    }
    const run = () => use().catch(unlessDeleted)
    const isUsed =
      silence || isKnown
        ? await runner.safeRun(run, { onFailure })
        : await runner.loadingRun(run, 'proxies', { silence: true, onFailure })
    if (!isKnown) this.lastDuration = performance.now() - began
    if (!built || !isUsed) return 'failed'
    return isKnown ? 'unchanged' : 'completed'
  }

  async #send(built: Built, open?: SetupOptions['open']): Promise<void> {
    const { read } = this
    const { files } = read(deviceProvider)
    const appPath = read(appPathProvider)
    const preferences = read(preferencesProvider)
    const { base, yaml, md5, inputs } = built
    this.#note()
    await preferences.saveShareState(SharedState.toJson(read(sharedStateProvider)))
    await preferences.saveAppliedConfigMd5(undefined)
    if (!base) await this.#write(yaml)
    const profileId = inputs?.state.profileId ?? null
    if (profileId !== null) await appPath.ensureProviderDirs(files, profileId).catch(logMissing)

    const selectedMap = read(selectedMapProvider)
    const options = read(coreOptionsProvider)
    try {
      await read(coreControllerProvider).setupConfig({ base, selectedMap, options }, open)
      this.#note(built)
      await preferences.saveAppliedConfigMd5(md5)
      const isOutdated = inputs && !sameContent(inputs.params, read(updateParamsProvider))
      if (isOutdated) await this.update()
    } finally {
      // Updates the lines even after a failure, since a core that has rejected its configuration has none.
      await this.notifier(coreActionProvider).showLines()
    }
  }

  /** Writes the configuration file. If that fails, blocks all traffic instead of keeping the former configuration. */
  async #write(yaml: Uint8Array): Promise<void> {
    const { files } = this.read(deviceProvider)
    const { configFilePath } = this.read(appPathProvider)
    try {
      await files.writeAtomically(configFilePath, yaml)
    } catch (error) {
      await files.remove(configFilePath)
      const options = this.read(coreOptionsProvider)
      const nothing = { base: null, selectedMap: new Map(), options }
      await this.read(coreControllerProvider).setupConfig(nothing)
      throw error
    }
  }

  #note({ md5, inputs }: Partial<Built> = {}): void {
    this.#md5 = md5
    this.#inputs = inputs
  }
}

/** After a failed build, the configuration is empty and `inputs` is missing. */
type Built = BuiltProfile & { readonly inputs?: SetupInputs }

const logMissing = (error: unknown) => logFailure('provider directories unavailable', error)

export const coreSetupProvider = provide(CoreSetup)
