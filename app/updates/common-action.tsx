import { compactError } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'
import { dialogsProvider } from '../elements/dialogs.ts'
import { taskRunnerProvider } from '../elements/task-runner.ts'
import { appProvider } from '../state/app-plugin.ts'
import { appPathProvider, deviceProvider } from '../state/device.ts'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'
import { appSettingProvider } from '../state/settings.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { userFacingErrorMessage } from '../texts/user-facing-error-message.ts'
import { checkForUpdate, type Release, releaseServiceProvider } from './check-for-update.ts'
import { ForcedUpdateDialog } from './forced-update-dialog.tsx'
import { clearUpdateDownloads, downloadVerifiedRelease } from './release-download.ts'
import { releaseAssetName, releaseFeedProvider } from './release-feed.ts'
import { ReleaseNotes } from './release-notes-view.tsx'
import { updateDownloadStateProvider } from './update-download.ts'
import { selfUpdateAssetSuffix } from './update-target.ts'

/** Offers new versions of the app, and installs them. */
export class CommonAction extends Notifier<void> {
  #download: AbortController | undefined
  #isForcing = false
  /** Where a person gets the offered release without the app's help. */
  #releasePage = this.read(releaseFeedProvider).latestPage

  protected override build(): void {}

  /** Looks for a new version without being asked. Whoever wants no such offers hears only of one that they can't do without. */
  async autoCheckUpdate(): Promise<boolean> {
    const { autoCheckUpdate } = this.read(appSettingProvider)
    if (!autoCheckUpdate && !this.read(releaseServiceProvider)) return false
    let release: Release | undefined
    try {
      release = await checkForUpdate(this.read)
    } catch (error) {
      commonPrint.log(`checkForUpdate failed: ${compactError(error)}`, 'warning')
    }
    if (!release || !(autoCheckUpdate || release.platformUpdate?.forced)) return false
    await this.checkUpdateResultHandle(release)
    return true
  }

  /** Offers what a check has found. Somebody who asked for the check also hears that there is nothing. */
  async checkUpdateResultHandle(
    release: Release | undefined,
    { isUser = false } = {},
  ): Promise<void> {
    const texts = currentAppLocalizations.value
    if (release) await this.#offer(release, isUser)
    else if (isUser) {
      const options = { title: texts.checkUpdate }
      await this.read(dialogsProvider).showAlert(texts.checkUpdateError, options)
    }
  }

  async #offer(release: Release, isUser: boolean): Promise<void> {
    const { platformUpdate } = release
    this.#releasePage = platformUpdate?.downloadUrl ?? this.read(releaseFeedProvider).latestPage
    const suffix = selfUpdateAssetSuffix(await this.read(deviceProvider).system.abi())
    const texts = currentAppLocalizations.value
    const updateLabel = suffix ? texts.update : texts.goDownload
    if (platformUpdate?.forced) return await this.#force(release, suffix, updateLabel)

    const agrees = await this.read(dialogsProvider).showMessage(
      <ReleaseNotes release={release} />,
      {
        title: texts.discoverNewVersion,
        confirmText: updateLabel,
        cancelText: isUser ? undefined : texts.noLongerRemind,
      },
    )
    if (agrees) {
      if (!suffix) this.#openReleasePage()
      else if (this.#isReady(release)) await this.installUpdate()
      else void this.#downloadUpdate(release, suffix)
    } else if (agrees === false && !isUser) {
      const settings = this.notifier(appSettingProvider)
      settings.update((setting) => ({ ...setting, autoCheckUpdate: false }))
    }
  }

  /** Once is enough: the dialog stays. */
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
    if (!suffix) return await this.read(deviceProvider).links.open(this.#releasePage)
    const present = this.read(updateDownloadStateProvider)
    if (present?.status === 'downloading' && present.tagName !== release.tagName) {
      return this.cancelUpdateDownload()
    }
    await this.#downloadUpdate(release, suffix)
    await this.installUpdate()
  }

  #isReady({ tagName }: Release): boolean {
    const present = this.read(updateDownloadStateProvider)
    return present?.status === 'ready' && present.tagName === tagName
  }

  /** Does nothing while a download is under way, or when this one is there already. */
  async #downloadUpdate(release: Release, suffix: string): Promise<void> {
    const { tagName, platformUpdate } = release
    const state = this.notifier(updateDownloadStateProvider)
    if (state.state?.status === 'downloading' || this.#isReady(release)) return
    const download = new AbortController()
    this.#download = download
    state.set({ status: 'downloading', tagName })
    const texts = currentAppLocalizations.value
    const dialogs = this.read(dialogsProvider)
    dialogs.showBanner(texts.updateDownloadStarted)
    try {
      await clearUpdateDownloads(this.read)
      const path = await downloadVerifiedRelease(
        {
          directory: this.read(appPathProvider).updateDirPath,
          fileName: platformUpdate?.filename ?? releaseAssetName(tagName, suffix),
          tagName,
          platformUpdate,
          signal: download.signal,
        },
        this.read,
      )
      state.set({ status: 'ready', tagName, path })
      const onTap = () => void this.installUpdate()
      dialogs.showBanner(texts.updateReadyTip, { level: 'success', onTap })
    } catch (error) {
      await clearUpdateDownloads(this.read)
      state.set(null)
      if (download.signal.aborted) return
      commonPrint.log(`Update download failed: ${compactError(error)}`, 'warning')
      await this.#showFailure(userFacingErrorMessage(error, texts))
    }
  }

  cancelUpdateDownload(): void {
    this.#download?.abort()
  }

  /** Hands a downloaded version to the system. */
  async installUpdate(): Promise<void> {
    const state = this.notifier(updateDownloadStateProvider)
    const update = state.state
    if (update?.status !== 'ready') return
    state.set(null)
    const isInstalled = await this.#install(update.path)
    await clearUpdateDownloads(this.read)
    if (!isInstalled) await this.#showFailure(currentAppLocalizations.value.updateInstallFailed)
  }

  async #install(path: string): Promise<boolean> {
    try {
      const result = await this.read(appProvider)?.installPackage(path)
      return result === undefined || unsuspicious.includes(result)
    } catch (error) {
      commonPrint.log(`Installing the update failed: ${compactError(error)}`, 'warning')
      return false
    }
  }

  async #showFailure(message: string): Promise<void> {
    const { updateFailed, goDownload } = currentAppLocalizations.value
    const options = { title: updateFailed, confirmText: goDownload }
    if (await this.read(dialogsProvider).showMessage(message, options)) this.#openReleasePage()
  }

  #openReleasePage(): void {
    const open = () => this.read(deviceProvider).links.open(this.#releasePage)
    void this.notifier(taskRunnerProvider).safeRun(open)
  }
}

/** Answers of the system's installer that tell of no failure. */
const unsuspicious = [0, 3]

export const commonActionProvider = provide(CommonAction)
