import { compactError } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'
import { sameContent } from '../common/same-content.ts'
import { SerialTaskScheduler } from '../common/serial-task-scheduler.ts'
import { SharedState } from '../core/shared-state.ts'
import { taskRunnerProvider } from '../elements/task-runner.ts'
import { selectedMapProvider } from '../profiles/current-profile.ts'
import { realLabel } from '../profiles/profile.ts'
import { coreControllerProvider, coreHandlerProvider } from '../state/core.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { appPathProvider, deviceProvider } from '../state/device.ts'
import { Notifier } from '../state/notifier.ts'
import { preferencesProvider } from '../state/preferences.ts'
import { provide } from '../state/provide.ts'
import { authorizeTun } from './authorize-tun.ts'
import { type BuiltProfile, buildProfile, emptyConfiguration } from './build-profile.ts'
import { coreActionProvider } from './core-action.ts'
import { coreOptionsProvider } from './core-options.ts'
import { findProfile } from './find-profile.ts'
import { readSetupInputs, type SetupInputs } from './setup-inputs.ts'
import { updateParamsProvider } from './setup-patch.ts'
import { sharedStateProvider } from './shared-state.ts'

export interface SetupOptions {
  /** Sends the configuration even when the core seems to have it. */
  force?: boolean
  /** Doesn't show the lines as busy. */
  silence?: boolean
  /** Opens the connection. It begins when the configuration is sent. */
  open?: () => Promise<void>
}

/** After "restart", only a new core can use what the app was granted. */
export type SetupOutcome = 'completed' | 'failed' | 'restart'

/** Gives the core the configuration of the current profile, and knows what it has. */
export class CoreSetup extends Notifier<void> {
  readonly #queue = new SerialTaskScheduler()
  /** The digest of the core's configuration, and what that was made from; nothing while it is unknown. */
  #applied: { md5: string; inputs?: SetupInputs } | undefined
  #lastDuration = 0

  protected override build(): void {
    this.listen(coreStatusProvider, (status) => {
      // A new core knows nothing.
      if (status !== 'connected') this.#applied = undefined
    })
  }

  /** How long the last configuration took from its building to its use, in milliseconds. */
  get lastDuration(): number {
    return this.#lastDuration
  }

  /** Takes up what an earlier page gave to a core that is still running. */
  async recall(): Promise<void> {
    const md5 = await this.read(preferencesProvider).getAppliedConfigMd5()
    this.#applied = md5 === undefined ? undefined : { md5 }
  }

  /** Whether the core has all that the person has decided by now. */
  async isCurrent(): Promise<boolean> {
    const inputs = this.#applied?.inputs
    // What can't be read fails again when it is applied, and is told then.
    const now = await readSetupInputs(this.read, this.ready).catch(() => undefined)
    return inputs !== undefined && sameContent(inputs, now)
  }

  /** Changes what the core can change without a new configuration. */
  async update(): Promise<void> {
    const params = this.read(updateParamsProvider)
    await this.read(coreHandlerProvider).updateConfig(params)
    const applied = this.#applied
    if (applied?.inputs) this.#applied = { ...applied, inputs: { ...applied.inputs, params } }
  }

  /** One after another. The person is told of a failure. */
  apply(options: SetupOptions = {}): Promise<SetupOutcome> {
    return this.#queue.run(() => this.#apply(options))
  }

  async #apply({ force = false, silence = false, open }: SetupOptions): Promise<SetupOutcome> {
    const { read, ready, notifier } = this
    const runner = notifier(taskRunnerProvider)
    const profile = await findProfile({ read, notifier })
    commonPrint.log(`setup ===> ${profile ? realLabel(profile) : null}`)
    if (!(await authorizeTun({ read, notifier }))) return 'restart'

    const began = performance.now()
    const build = async () => {
      const inputs = await readSetupInputs(read, ready)
      return { ...(await buildProfile(inputs, { read, notifier })), inputs }
    }
    const built = await runner.safeRun(build, { title: 'build profile' })
    const isKnown = built !== undefined && !force && built.md5 === this.#applied?.md5
    const use = async () => {
      if (!isKnown) await this.#send(built ?? emptyConfiguration, open)
      else {
        this.#note(built)
        await open?.()
      }
      return true
    }
    const isUsed =
      silence || isKnown
        ? await runner.safeRun(use)
        : await runner.loadingRun(use, 'proxies', { silence: true })
    if (!isKnown) this.#lastDuration = performance.now() - began
    return built && isUsed ? 'completed' : 'failed'
  }

  async #send(built: Built, open: SetupOptions['open']): Promise<void> {
    const { read } = this
    const { files } = read(deviceProvider)
    const appPath = read(appPathProvider)
    const preferences = read(preferencesProvider)
    const { base, yaml, md5, inputs } = built
    this.#applied = undefined
    await preferences.saveShareState(SharedState.toJson(read(sharedStateProvider)))
    await preferences.saveAppliedConfigMd5(undefined)
    if (!base) await files.writeAtomically(appPath.configFilePath, yaml)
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
      // A core that has rejected a configuration has no lines.
      await this.notifier(coreActionProvider).showLines()
    }
  }

  #note({ md5, inputs }: Built): void {
    this.#applied = { md5, inputs }
  }
}

/** Where building failed, there are no inputs, and the configuration is empty. */
type Built = BuiltProfile & { readonly inputs?: SetupInputs }

const logMissing = (error: unknown) =>
  commonPrint.log(`provider directories unavailable: ${compactError(error)}`, 'warning')

export const coreSetupProvider = provide(CoreSetup)
