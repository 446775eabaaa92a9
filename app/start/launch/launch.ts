/*
 * Takes the app from a loaded page to a running core in a fixed sequence, while the background
 * tasks wait for the first frame on a track of their own. Flags in the global state tell whether a
 * launch is under way or done, and a step provider tells which step is on show. The boot decision
 * is read once and shapes what follows: any recovery other than 'none' brings up an alert before
 * the core starts and later replaces the connection setup. The same decision goes back to the boot
 * guard at the end.
 */
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { commonPrint, logFailure } from '../../common/log/log.ts'
import { withTimeout } from '../../common/tasks/with-timeout.ts'
import { coreActionProvider } from '../../connection/core-action.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { locationPermissionsProvider } from '../../connection/wifi.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { delayTestActionProvider } from '../../lines/delays/delay-test-action.ts'
import { resourcesActionProvider } from '../../profiles/downloads/resources-action.ts'
import { getProfile } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { type GlobalState, globalStateProvider, initProvider } from '../../state/global-state.ts'
import { appProvider } from '../../state/machine/app-plugin.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { preferencesProvider } from '../../state/machine/preferences.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { systemActionProvider } from '../system-action.ts'
import { type BootDecision, bootDecisionProvider, bootGuardProvider } from './crash-guard.ts'
import { currentLaunchStepProvider, type LaunchStep } from './launch-step.ts'

/** Runs the launch steps: starting the core, restoring the account, and setting up the connection. */
class Launch extends Notifier<void> {
  /**
   * The clock reading at which the step on show began. It means nothing while no step is shown.
   */
  #stepBegan = 0

  protected override build(): void {}

  /** Launches the app, unless that has succeeded already. Background tasks start after the first frame. */
  async attach(firstFrame: Promise<unknown> = Promise.resolve()): Promise<void> {
    const globalState = this.notifier(globalStateProvider)
    // The flag is set only after all steps have succeeded, so a call after a failed launch goes
    // through them again.
    if (globalState.state.attached) return
    const note = (progress: Partial<GlobalState>) =>
      globalState.update((state) => ({ ...state, ...progress }))
    note({ attaching: true })
    // Not awaited, so these tasks neither delay the launch nor make it fail. If the first frame's
    // promise rejects, the tasks don't start, and the same handler logs that.
    firstFrame
      .then(() => this.#runBackgroundTasks())
      .catch((error: unknown) => logFailure('background tasks', error))
    try {
      await this.#run()
      // One update sets both flags, so no listener sees a launch that is neither under way nor
      // done.
      note({ attaching: false, attached: true })
    } catch (error) {
      note({ attaching: false })
      throw error
    }
  }

  /** Starts the background tasks, whose code is loaded only now to keep the start fast. */
  async #runBackgroundTasks(): Promise<void> {
    const { runBackgroundTasks } = await import('./background-tasks.ts')
    // This notifier may have been disposed while the module was loading.
    if (this.mounted)
      runBackgroundTasks({ read: this.read, notifier: this.notifier, ready: this.ready })
  }

  async #run(): Promise<void> {
    const { read, notifier } = this
    void notifier(profilesActionProvider).autoUpdateProfiles()
    this.#offerShortcuts()

    // Has to come before the core starts and before anything below changes the settings.
    if (!(await read(preferencesProvider).isInit())) return await this.#closeWithoutPreferences()
    const decision = read(bootDecisionProvider)
    // Awaited, so the core starts only after the alert has been dealt with.
    await this.#tellOfRecovery(decision)

    this.#begin('core')
    await notifier(coreActionProvider).startCore()
    // The home page appears even if the service doesn't answer, and must then allow disconnecting.
    const skipsSetup = decision.recovery !== 'none'
    await notifier(setupActionProvider).adoptRunning({ skipsSetup })
    this.#begin('account')
    await notifier(platformAccountProvider).restore()
    // A mode of 'direct' doesn't outlast a launch. This comes before the setup, which thus finds
    // 'rule'. For other modes the same object is returned.
    notifier(patchClashConfigProvider).update((config) =>
      config.mode === 'direct' ? { ...config, mode: 'rule' } : config,
    )
    // Without a setup step, the account step stays on show until the line test, and its logged
    // time includes this call.
    if (skipsSetup) await notifier(setupActionProvider).skipSetup()
    else {
      this.#begin('setup')
      await notifier(setupActionProvider).initStatus()
    }
    this.#begin('lineTest')
    const { lineTest } = notifier(delayTestActionProvider)
    // The wait is limited to 3000 ms, so a slow test can't hold up the end of the launch.
    if (lineTest) await withTimeout(lineTest, () => {}, 3000)
    this.#begin(null)

    notifier(initProvider).set(true)
    void notifier(resourcesActionProvider).autoUpdate()
    // Comes after all the steps, so a launch that throws or is cut off earlier is not marked as
    // running.
    await read(bootGuardProvider).markRunning(decision)
    void notifier(locationPermissionsProvider).refresh()
  }

  #offerShortcuts(): void {
    const { start, stop, toggle } = currentAppLocalizations.value
    // Without an app plugin, the optional chain skips both calls, and no shortcuts are offered.
    this.read(appProvider)
      ?.initShortcuts({ start, stop, toggle })
      .catch((error: unknown) => logFailure('shortcuts', error))
  }

  /** Shows the next step, and logs the duration of the previous one. */
  #begin(step: LaunchStep | null): void {
    const shown = this.notifier(currentLaunchStepProvider)
    // A single reading ends one step and begins the next, so no time is lost between them. A step
    // from 1200.4 to 1534.9 is logged as 334ms.
    const now = performance.now()
    if (shown.state) {
      commonPrint.log(`launch ${shown.state} took ${Math.trunc(now - this.#stepBegan)}ms`)
    }
    this.#stepBegan = now
    shown.set(step)
  }

  /** Closes the app if the preferences can't be opened: it would run with default settings, and could save none. */
  async #closeWithoutPreferences(): Promise<void> {
    const { cacheCorrupt, tip } = currentAppLocalizations.value
    const clears = await this.read(dialogsProvider).showMessage(cacheCorrupt, { title: tip })
    if (clears) {
      await this.read(deviceProvider).files.remove(this.read(appPathProvider).sharedPreferencesPath)
    }
    // The app exits whatever the answer was. Agreeing only removes the file first, so that the
    // next start doesn't find it.
    await this.notifier(systemActionProvider).handleExit({ saveConfig: false })
  }

  async #tellOfRecovery({ recovery, profile }: BootDecision): Promise<void> {
    if (recovery === 'none') return
    const texts = currentAppLocalizations.value
    const [title, message] =
      recovery === 'clearProfile'
        ? [texts.crashDetected, texts.crashDetectedTip(this.#labelOf(profile))]
        : [texts.launchInterrupted, texts.launchInterruptedTip]
    await this.read(dialogsProvider).showAlert(message, { title, dismissible: false })
  }

  /**
   * Falls back to the id if the profile is gone or its label is blank: a label of two spaces and
   * the id 42 give "42". That takes || rather than ??, because a trimmed label can be an empty
   * string.
   */
  #labelOf(id: bigint | null): string {
    if (id === null) return ''
    return getProfile(this.read(profilesProvider), id)?.label.trim() || `${id}`
  }
}

export const launchProvider = provide(Launch)
