import { clamp } from '../../../kit/motion/clamp.ts'
import { logFailure } from '../../common/log/log.ts'
import { debouncer } from '../../common/tasks/keyed-tasks.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { delayTestActionProvider } from '../../lines/delays/delay-test-action.ts'
import { delayDataSourceProvider } from '../../lines/delays/delays.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import {
  type ConnectionControl,
  isStartProvider,
  startTimeProvider,
} from '../../state/connection.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { coreHandlerProvider, serviceProvider } from '../../state/core.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { globalStateProvider, initProvider } from '../../state/global-state.ts'
import { logsProvider } from '../../state/logs.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { awaitsPlanProvider, mayConnectProvider, mayGoOnProvider } from '../account-answers.ts'
import { coreActionProvider } from '../core-action.ts'
import { unappliedChangeProvider } from '../page-gone.ts'
import { forgetRequests } from '../requests.ts'
import { authorizedTunEnableProvider } from '../run-time.ts'
import { runningProvider } from '../running.ts'
import { coreSetupProvider, type SetupOptions, type SetupOutcome } from './core-setup.ts'

/** Applies profiles and settings to the core, and starts and stops the connection. */
export class SetupAction extends Notifier<void> implements ConnectionControl {
  #forcesNext = false
  /** Whether to apply the profile as soon as the plan is known. */
  #isPutOff = false
  /** Whether the launch had to leave a wanted connection off until the plan is known. */
  #startsWithPlan = false
  /** Whether the launch has found a connection from before a page reload. */
  #hasAdopted = false

  protected override build(): void {
    this.listen(awaitsPlanProvider, (awaitsPlan) => {
      if (awaitsPlan) return
      const start = () => this.#start()
      if (this.#startsWithPlan && this.read(mayConnectProvider))
        void this.notifier(taskRunnerProvider).safeRun(start)
      else if (this.#isPutOff) void this.applyProfile({ silence: true })
      this.#startsWithPlan = false
      this.#isPutOff = false
    })
    this.onDispose(() => {
      for (const task of ['applyProfile', 'updateConfig'] as const) debouncer.cancel(task)
    })
  }

  /** Applies the current profile. Returns false if a new core must wait for the plan, or after a failure, which is shown. */
  async applyProfile(options: SetupOptions = {}): Promise<boolean> {
    if (this.read(coreStatusProvider) !== 'connected') return await this.restartCore(options)
    if (this.read(awaitsPlanProvider)) {
      // A connection from before a reload may be running, and would lose its exit proxy and domain routes.
      this.#isPutOff = true
      const { open } = options
      if (!open || this.notifier(coreActionProvider).isNew) return false
      // Until the plan is known, the connection continues with the former configuration.
      const goOn = () => open().then(() => true)
      return (await this.notifier(taskRunnerProvider).safeRun(goOn)) === true
    }
    const change = this.read(unappliedChangeProvider)
    const outcome = await this.notifier(coreSetupProvider).apply(options)
    if (outcome === 'restart') return await this.restartCore(options)
    if (outcome === 'failed') return false
    if (change) await this.#finishChange(change, outcome)
    return true
  }

  /** Ends open connections, which would continue with the former configuration. */
  async #finishChange(change: symbol, outcome: SetupOutcome): Promise<void> {
    try {
      if (outcome === 'completed') await this.read(coreHandlerProvider).closeConnections()
      this.notifier(unappliedChangeProvider).settle(change)
    } catch (error) {
      logFailure('Ending the former connections failed', error)
    }
  }

  /** Applies the profile, debounced. The delay grows with the duration of the last setup. */
  applyProfileDebounce({ force = false } = {}): void {
    this.#forcesNext ||= force
    const apply = () => {
      const options = { force: this.#forcesNext, silence: true }
      this.#forcesNext = false
      return this.applyProfile(options)
    }
    const { lastDuration } = this.notifier(coreSetupProvider)
    debouncer.call('applyProfile', apply, clamp(lastDuration, 2000, 10_000))
  }

  /**
   * Applies changed domain routes or exit proxy settings. Ends open connections, which would keep their former route.
   */
  async applyRouting(): Promise<void> {
    if (this.#isLaunchPending) return
    const setup = this.notifier(coreSetupProvider)
    const before = setup.md5
    await this.applyProfile({ silence: true })
    const isSame = before !== undefined && setup.md5 === before
    if (!isSame) await this.read(coreHandlerProvider).closeConnections()
  }

  /** Applies the profile after a change of the global rules, if it uses them. */
  applyIfGlobalRulesUsed(): void {
    const profile = this.read(currentProfileProvider)
    if (profile?.type !== 'custom' && profile?.extendType === 'standard')
      this.applyProfileDebounce()
  }

  /** Applies another profile, and clears the delays, logs and requests of the former one. */
  async fullSetup(): Promise<boolean> {
    // The launch itself will apply the current profile.
    if (this.#isLaunchPending) return true
    this.notifier(delayTestActionProvider).cancelDelayTests()
    this.notifier(delayDataSourceProvider).set(new Map())
    this.notifier(logsProvider).clear()
    forgetRequests(this.notifier)
    return await this.applyProfile({ force: true })
  }

  /** Sends the settings that need no new configuration, debounced. */
  updateConfigDebounce(): void {
    const update = () => this.notifier(coreSetupProvider).update()
    debouncer.call('updateConfig', () => this.notifier(taskRunnerProvider).safeRun(update))
  }

  /** Restarts the core, and restores its profile and connection. A failure is shown, unless `onFailure` takes it. */
  async restartCore({ onFailure }: TakesFailure = {}): Promise<boolean> {
    const restart = async () => {
      await this.notifier(coreActionProvider).restartCore()
      return true
    }
    const isThere = await this.notifier(taskRunnerProvider).safeRun(restart, { onFailure })
    if (!this.mounted) return false
    if (!isThere) this.notifier(authorizedTunEnableProvider).set('none')
    else if (!this.read(isStartProvider)) return await this.applyProfile({ onFailure })
    else if (this.read(mayConnectProvider) || this.read(mayGoOnProvider))
      return await this.#start({ onFailure })
    // Without a core, or if the plan doesn't allow connecting, the connection ends.
    const stop = () => this.notifier(runningProvider).stop()
    if (this.read(isStartProvider)) await this.notifier(taskRunnerProvider).safeRun(stop)
    return false
  }

  /**
   * Starts or stops the connection. Returns false if the account may not connect, or if the profile can't be applied,
   * which is shown to the person unless `onFailure` takes it. Throws any other error.
   *
   * During the launch, which starts the connection itself if needed, starts without `initialize` are ignored.
   */
  async setRunning(
    running: boolean,
    { initialize = false, onFailure }: { initialize?: boolean } & TakesFailure = {},
  ): Promise<boolean> {
    if (!running) await this.notifier(runningProvider).stop()
    else if (!this.read(mayConnectProvider)) return false
    else if (initialize || !this.#isLaunchPending) return await this.#start({ onFailure })
    return true
  }

  async #start({ onFailure }: TakesFailure = {}): Promise<boolean> {
    this.#endLaunch()
    const setup = this.notifier(coreSetupProvider)
    return await this.notifier(runningProvider).start(async (open) => {
      // Changed settings must apply before any traffic flows.
      if (!(await setup.isCurrent())) return await this.applyProfile({ open, onFailure })
      await open()
      return true
    })
  }

  /** Ends the launch: continues an existing connection, or starts one if the settings say so. */
  async initStatus(): Promise<void> {
    if (!this.#isLaunchPending) return
    this.#endLaunch()
    await this.notifier(taskRunnerProvider).safeRun(async () => {
      const since = await this.read(serviceProvider).getRunTime()
      const { isNew } = this.notifier(coreActionProvider)
      if (since && !isNew) await this.notifier(coreSetupProvider).recall()
      // The person may have disconnected during the launch. Then the connection stays off.
      const wasEnded = this.#hasAdopted && !this.read(isStartProvider)
      const startTime = since && !wasEnded ? since : null
      const isWanted = startTime !== null || (this.read(appSettingProvider).autoRun && !wasEnded)
      if (!this.read(mayConnectProvider)) {
        if (!startTime || isNew || !this.read(mayGoOnProvider)) {
          this.#startsWithPlan = isWanted && this.read(awaitsPlanProvider)
          return await this.notifier(runningProvider).stop()
        }
        // After a reload, the connection continues until the service answers that the plan doesn't allow it.
        await this.notifier(runningProvider).adopt(startTime)
        await this.applyProfile({ silence: true })
        return
      }
      if (startTime) this.notifier(startTimeProvider).set(startTime)
      if (isWanted) await this.#start()
      else {
        // A reload may have interrupted the opening of a connection.
        if (!this.read(isStartProvider)) await this.notifier(runningProvider).stop()
        await this.applyProfile()
      }
    })
  }

  /** Called early in the launch, to show an existing connection, so that the person can end it. */
  async adoptRunning({ skipsSetup = false } = {}): Promise<void> {
    await this.notifier(taskRunnerProvider).safeRun(async () => {
      const since = await this.read(serviceProvider).getRunTime()
      if (!since) return
      // A new core carries no traffic until the launch has configured it.
      if (this.notifier(coreActionProvider).isNew) {
        if (skipsSetup) await this.notifier(runningProvider).stop()
        return
      }
      this.#hasAdopted = true
      await this.notifier(runningProvider).adopt(since)
    })
  }

  /** Ends a launch that skips the setup. An existing connection still gets the settings that have changed meanwhile. */
  async skipSetup(): Promise<void> {
    if (this.read(isStartProvider) && this.read(unappliedChangeProvider)) {
      await this.notifier(coreSetupProvider).recall()
      await this.applyProfile({ silence: true })
    }
    this.#endLaunch()
  }

  get #isLaunchPending(): boolean {
    return this.read(globalStateProvider).startupPending && !this.read(initProvider)
  }

  #endLaunch(): void {
    this.notifier(globalStateProvider).update((state) => ({ ...state, startupPending: false }))
  }

  /** Restarts the connection with the current VPN settings. */
  async restartVpn(): Promise<void> {
    if (this.read(isStartProvider)) await this.#start()
  }
}

type TakesFailure = Pick<SetupOptions, 'onFailure'>

export const setupActionProvider = provide(SetupAction)
