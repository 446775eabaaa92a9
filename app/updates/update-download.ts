import { logFailure } from '../common/log/log.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { appProvider } from '../state/machine/app-plugin.ts'
import { appPathProvider } from '../state/machine/device.ts'
import { outsideProvider } from '../state/machine/outside.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { userFacingErrorMessage } from '../texts/user-facing-error-message.ts'
import type { Release } from './check-for-update.ts'
import { clearUpdateDownloads, downloadVerifiedRelease } from './release-download.ts'
import { releaseAssetName, releaseFeedProvider } from './release-feed.ts'

/** The download of a new version, which is running or ready to be installed from its path. */
export type UpdateDownload =
  | { readonly status: 'downloading'; readonly release: Release }
  | { readonly status: 'ready'; readonly release: Release; readonly path: string }

/** Downloads a new version, and starts the system's installer. */
export class UpdateDownloadState extends Notifier<UpdateDownload | null> {
  #cancel = () => {}

  protected override build(): null {
    return null
  }

  /** Downloads a release, unless a download is running or has already finished for it. */
  async downloadUpdate(release: Release, suffix: string): Promise<void> {
    if (this.state?.status === 'downloading' || this.isReady(release)) return
    const { tagName, platformUpdate } = release
    const download = new AbortController()
    this.#cancel = () => download.abort()
    this.state = { status: 'downloading', release }
    const texts = currentAppLocalizations.value
    const dialogs = this.read(dialogsProvider)
    dialogs.showBanner(texts.updateDownloadStarted)
    try {
      await clearUpdateDownloads(this.read)
      const file = {
        directory: this.read(appPathProvider).updateDirPath,
        fileName: platformUpdate?.filename ?? releaseAssetName(tagName, suffix),
      }
      const { signal } = download
      const path = await downloadVerifiedRelease(
        { ...file, tagName, platformUpdate, signal },
        this.read,
      )
      this.state = { status: 'ready', release, path }
      const onTap = () => void this.installUpdate()
      dialogs.showBanner(texts.updateReadyTip, { level: 'success', onTap })
    } catch (error) {
      await clearUpdateDownloads(this.read)
      this.state = null
      if (download.signal.aborted) return
      logFailure('Update download failed', error)
      await this.#tellFailure(release, userFacingErrorMessage(error, texts))
    }
  }

  cancelUpdateDownload(): void {
    this.#cancel()
  }

  isReady({ tagName }: Release): boolean {
    return this.state?.status === 'ready' && this.state.release.tagName === tagName
  }

  async installUpdate(): Promise<void> {
    if (this.state?.status !== 'ready') return
    const { release, path } = this.state
    this.state = null
    const isInstalled = await this.#install(path)
    await clearUpdateDownloads(this.read)
    if (isInstalled) return
    await this.#tellFailure(release, currentAppLocalizations.value.updateInstallFailed)
  }

  async #install(path: string): Promise<boolean> {
    try {
      const result = await this.read(appProvider)?.installPackage(path)
      return result === undefined || unsuspicious.includes(result)
    } catch (error) {
      logFailure('Installing the update failed', error)
      return false
    }
  }

  /** Opens the web page of a release, for a manual download. */
  openPage({ platformUpdate }: Release): Promise<void> {
    const page = platformUpdate?.downloadUrl ?? this.read(releaseFeedProvider).latestPage
    return this.notifier(outsideProvider).open(page)
  }

  async #tellFailure(release: Release, message: string): Promise<void> {
    const { updateFailed, goDownload } = currentAppLocalizations.value
    const options = { title: updateFailed, confirmText: goDownload }
    if (!(await this.read(dialogsProvider).showMessage(message, options))) return
    await this.notifier(taskRunnerProvider).safeRun(() => this.openPage(release))
  }
}

/** Result codes of the system's installer that aren't failures. */
const unsuspicious = [0, 3]

export const updateDownloadStateProvider = provide(UpdateDownloadState)
