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
import { changeOfWaysProvider } from '../page-gone.ts'
import { forgetRequests } from '../requests.ts'
import { authorizedTunEnableProvider } from '../run-time.ts'
import { runningProvider } from '../running.ts'
import { coreSetupProvider, type SetupOptions, type SetupOutcome } from './core-setup.ts'

/** Brings profiles and settings to the core, and starts and stops the connection. */
export class SetupAction extends Notifier<void> implements ConnectionControl {
  #forcesNext = false
  /** Whether the profile is to be applied as soon as the plan is known. */
  #isPutOff = false
  /** Whether the launch has found a connection of an earlier page. */
  #hasAdopted = false

  protected override build(): void {
    this.listen(awaitsPlanProvider, (awaitsPlan) => {
      if (awaitsPlan || !this.#isPutOff) return
      this.#isPutOff = false
      void this.applyProfile({ silence: true })
    })
    this.onDispose(() => {
      for (const task of ['applyProfile', 'updateConfig'] as const) debouncer.cancel(task)
    })
  }

  /** Gives the core the current profile. False when it has to wait for the plan, or failed and the person was told why. */
  async applyProfile(options: SetupOptions = {}): Promise<boolean> {
    if (this.read(coreStatusProvider) !== 'connected') return await this.restartCore()
    if (this.read(awaitsPlanProvider)) {
      // A connection of an earlier page may be running, and would lose the person's chain and routes.
      this.#isPutOff = true
      return false
    }
    const change = this.read(changeOfWaysProvider)
    const outcome = await this.notifier(coreSetupProvider).apply(options)
    if (outcome === 'restart') return await this.restartCore()
    if (outcome === 'failed') return false
    if (change) await this.#finishChange(change, outcome)
    return true
  }

  /** Open connections don't go on along the ways of before. */
  async #finishChange(change: symbol, outcome: SetupOutcome): Promise<void> {
    try {
      if (outcome === 'completed') await this.read(coreHandlerProvider).closeConnections()
      const latest = this.notifier(changeOfWaysProvider)
      if (latest.state === change) latest.set(null)
    } catch (error) {
      logFailure('Ending the former connections failed', error)
    }
  }

  /** The same once its changes have stopped. The longer a setup takes, the longer it waits for more of them. */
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

  /** The person's chain or routes have changed, or were read. Open connections don't go on along other ways. */
  async applyWays(): Promise<void> {
    if (this.#isLaunchPending) return
    const setup = this.notifier(coreSetupProvider)
    const before = setup.md5
    await this.applyProfile({ silence: true })
    const isSame = before !== undefined && setup.md5 === before
    if (!isSame) await this.read(coreHandlerProvider).closeConnections()
  }

  /** The rules of all profiles have changed, which not every profile uses. */
  applyIfGlobalRulesUsed(): void {
    const profile = this.read(currentProfileProvider)
    if (profile?.type !== 'custom' && profile?.extendType === 'standard')
      this.applyProfileDebounce()
  }

  /** Applies another profile. What was seen of the one before has nothing to do with it. */
  async fullSetup(): Promise<boolean> {
    // The launch applies the profile that it finds.
    if (this.#isLaunchPending) return true
    this.notifier(delayTestActionProvider).cancelDelayTests()
    this.notifier(delayDataSourceProvider).set(new Map())
    this.notifier(logsProvider).clear()
    forgetRequests(this.notifier)
    const isApplied = await this.applyProfile({ force: true })
    // Open connections would go on through the lines of the other profile.
    const end = () => this.read(coreHandlerProvider).closeConnections()
    if (this.mounted && this.read(isStartProvider))
      await this.notifier(taskRunnerProvider).safeRun(end)
    return isApplied
  }

  /** Brings to the core what it changes while it runs, once the changes have stopped. */
  updateConfigDebounce(): void {
    const update = () => this.notifier(coreSetupProvider).update()
    debouncer.call('updateConfig', () => this.notifier(taskRunnerProvider).safeRun(update))
  }

  /** Starts a new core, and in it what ran in the old one. */
  async restartCore(): Promise<boolean> {
    const restart = async () => {
      await this.notifier(coreActionProvider).restartCore()
      return true
    }
    const isThere = await this.notifier(taskRunnerProvider).safeRun(restart)
    if (!isThere) this.notifier(authorizedTunEnableProvider).set('none')
    else if (!this.read(isStartProvider)) return await this.applyProfile()
    else if (this.read(mayConnectProvider)) return await this.#start()
    // Without a core, or without the right to it, nothing runs.
    const stop = () => this.notifier(runningProvider).stop()
    if (this.read(isStartProvider)) await this.notifier(taskRunnerProvider).safeRun(stop)
    return false
  }

  /**
   * Starts or stops the connection. False when the account may not connect, or when the profile can't be applied, which
   * the person was told. Any other failure is thrown.
   *
   * The launch finds out by itself what is to run: until then, only a start that is to `initialize` counts.
   */
  async setRunning(running: boolean, { initialize = false } = {}): Promise<boolean> {
    if (!running) await this.notifier(runningProvider).stop()
    else if (!this.read(mayConnectProvider)) return false
    else if (initialize || !this.#isLaunchPending) return await this.#start()
    return true
  }

  async #start(): Promise<boolean> {
    this.#endLaunch()
    const setup = this.notifier(coreSetupProvider)
    return await this.notifier(runningProvider).start(async (open) => {
      // What the person has changed since must hold from the first byte on.
      if (!(await setup.isCurrent())) return await this.applyProfile({ open })
      await open()
      return true
    })
  }

  /** At the end of the launch: goes on with a connection that is there, or makes one when the person wants that. */
  async initStatus(): Promise<void> {
    if (!this.#isLaunchPending) return
    this.#endLaunch()
    await this.notifier(taskRunnerProvider).safeRun(async () => {
      const since = await this.read(serviceProvider).getRunTime()
      const { isNew } = this.notifier(coreActionProvider)
      if (since && !isNew) await this.notifier(coreSetupProvider).recall()
      // The person may have ended it while the service kept the launch waiting, and that holds.
      const wasEnded = this.#hasAdopted && !this.read(isStartProvider)
      const startTime = since && !wasEnded ? Math.min(since.getTime(), Date.now()) : null
      if (!this.read(mayConnectProvider)) {
        if (!startTime || isNew || !this.read(mayGoOnProvider))
          return await this.notifier(runningProvider).stop()
        // A reload is no new start: the connection goes on until the service says otherwise.
        await this.notifier(runningProvider).adopt(startTime)
        await this.applyProfile({ silence: true })
        return
      }
      if (startTime) this.notifier(startTimeProvider).set(startTime)
      if (startTime || (this.read(appSettingProvider).autoRun && !wasEnded)) await this.#start()
      else {
        // An earlier page may have gone while it was opening the connection.
        if (!this.read(isStartProvider)) await this.notifier(runningProvider).stop()
        await this.applyProfile()
      }
    })
  }

  /** Before a launch has set anything up: a connection that is there must show, so that the person can end it. */
  async adoptRunning(): Promise<void> {
    await this.notifier(taskRunnerProvider).safeRun(async () => {
      const since = await this.read(serviceProvider).getRunTime()
      // A core that was closed carries nothing until the launch has set it up.
      if (!since || this.notifier(coreActionProvider).isNew) return
      this.#hasAdopted = true
      await this.notifier(runningProvider).adopt(Math.min(since.getTime(), Date.now()))
    })
  }

  get #isLaunchPending(): boolean {
    return this.read(globalStateProvider).startupPending && !this.read(initProvider)
  }

  #endLaunch(): void {
    this.notifier(globalStateProvider).update((state) => ({ ...state, startupPending: false }))
  }

  /** Lets the VPN work with other settings. */
  async restartVpn(): Promise<void> {
    if (!this.read(isStartProvider)) return
    await this.setRunning(false)
    await this.setRunning(true)
  }
}

export const setupActionProvider = provide(SetupAction)
