import { logFailure } from '../common/log/log.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { appSettingProvider } from '../state/settings.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { checkForUpdate, type Release, releaseServiceProvider } from './check-for-update.ts'
import { ForcedUpdateDialog } from './forced-update-dialog.tsx'
import { ReleaseNotes } from './release-notes-view.tsx'
import { updateDownloadStateProvider } from './update-download.ts'
import { selfUpdateAssetSuffix } from './update-target.ts'

/** Offers new versions of the app. */
export class CommonAction extends Notifier<void> {
  #isForcing = false

  protected override build(): void {}

  /** The automatic check. With it switched off, only required updates are offered. Returns whether one was offered. */
  async autoCheckUpdate(): Promise<boolean> {
    const { autoCheckUpdate } = this.read(appSettingProvider)
    if (!autoCheckUpdate && !this.read(releaseServiceProvider)) return false
    let release: Release | undefined
    try {
      release = await checkForUpdate(this.read)
    } catch (error) {
      logFailure('checkForUpdate failed', error)
    }
    if (!release || !(autoCheckUpdate || release.platformUpdate?.forced)) return false
    await this.checkUpdateResultHandle(release)
    return true
  }

  /** Offers the release that was found. After a manual check, also says when there is none. */
  async checkUpdateResultHandle(
    release: Release | undefined,
    { isUser = false } = {},
  ): Promise<void> {
    if (release) return await this.#offer(release, isUser)
    if (!isUser) return
    const { checkUpdate, checkUpdateError } = currentAppLocalizations.value
    await this.read(dialogsProvider).showAlert(checkUpdateError, { title: checkUpdate })
  }

  async #offer(release: Release, isUser: boolean): Promise<void> {
    const suffix = selfUpdateAssetSuffix(await this.read(deviceProvider).system.abi())
    const { discoverNewVersion, goDownload, noLongerRemind, update } = currentAppLocalizations.value
    const updateLabel = suffix ? update : goDownload
    if (release.platformUpdate?.forced) return await this.#force(release, suffix, updateLabel)
    const agrees = await this.read(dialogsProvider).showMessage(
      <ReleaseNotes release={release} />,
      {
        title: discoverNewVersion,
        confirmText: updateLabel,
        cancelText: isUser ? undefined : noLongerRemind,
      },
    )
    if (agrees) {
      void this.notifier(taskRunnerProvider).safeRun(() => this.#update(release, suffix))
    } else if (agrees === false && !isUser) {
      const settings = this.notifier(appSettingProvider)
      settings.update((setting) => ({ ...setting, autoCheckUpdate: false }))
    }
  }

  /** Installs the update if it is downloaded. Else downloads it, and a banner then offers to install it. */
  async #update(release: Release, suffix: string | undefined): Promise<void> {
    const download = this.notifier(updateDownloadStateProvider)
    if (!suffix) await download.openPage(release)
    else if (download.isReady(release)) await download.installUpdate()
    else await download.downloadUpdate(release, suffix)
  }

  /** Shows the dialog of a required update, which can't be dismissed, unless it is open already. */
  async #force(release: Release, suffix: string | undefined, updateLabel: string): Promise<void> {
    if (this.#isForcing) return
    this.#isForcing = true
    const view = () => (
      <ForcedUpdateDialog
        notes={<ReleaseNotes release={release} />}
        updateLabel={updateLabel}
        onUpdate={() => this.#updateNow(release, suffix)}
      />
    )
    try {
      await this.read(dialogsProvider).showCommonDialog(view, { dismissible: false })
    } finally {
      this.#isForcing = false
    }
  }

  async #updateNow(release: Release, suffix: string | undefined): Promise<void> {
    const download = this.notifier(updateDownloadStateProvider)
    if (!suffix) return await download.openPage(release)
    const { state } = download
    if (state?.status === 'downloading' && state.release.tagName !== release.tagName) {
      return download.cancelUpdateDownload()
    }
    await download.downloadUpdate(release, suffix)
    await download.installUpdate()
  }
}

export const commonActionProvider = provide(CommonAction)
