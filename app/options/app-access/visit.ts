import { MessageException } from '../../common/exceptions.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { currentList } from '../../settings/vpn-props.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { appProvider } from '../../state/machine/app-plugin.ts'
import { packagesProvider } from '../../state/machine/installed-apps.ts'
import { queryProvider } from '../../state/view/query.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { accessControlStateProvider } from './state.ts'

interface AccessVisitState {
  /** The apps that were selected when the page opened, whose rows come first. A press doesn't move its row. */
  readonly pinned: readonly string[]
  /** Whether Torvane has the permission to list installed apps. */
  readonly isGranted: boolean
  readonly isLoaded: boolean
  /** Why the apps could not be listed. */
  readonly failure: string | null
}

/** The asynchronous work of one visit to the page: loading apps, permissions, import and export. */
class AccessVisit extends Notifier<AccessVisitState> {
  protected override build(): AccessVisitState {
    let { mode } = this.#choice.state
    this.listen(accessControlStateProvider, () => {
      if (this.#choice.state.mode !== mode) this.#pin()
      mode = this.#choice.state.mode
    })
    const isLoaded = this.#apps.state.length > 0
    return { pinned: currentList(this.#choice.state), isGranted: true, isLoaded, failure: null }
  }

  /** Starts a new visit. The page of the previous one may still be closing. */
  begin(): void {
    this.#choice.discard()
    this.search('')
  }

  search(text: string): void {
    this.notifier(queryProvider('access')).set(text)
    this.#pin()
  }

  /** Loads the apps. Known rows stay meanwhile, and new ones show once the page's opening transition has ended. */
  async load(arrival?: Promise<void>): Promise<void> {
    try {
      await this.#loadPackages(arrival)
    } catch (error) {
      const failure = reportFailure('Listing the installed apps', error)
      if (!this.mounted) return
      if (this.#apps.state.length > 0 || this.state.failure !== null)
        this.read(dialogsProvider).showBanner(failure, { level: 'error' })
      this.change({ isLoaded: true, failure })
    }
  }

  async authorize(): Promise<void> {
    const isGranted = await this.#runner.safeRun(() => this.#apps.requestInstalledAppsPermission())
    if (!this.mounted || isGranted === undefined) return
    if (isGranted) return await this.#runner.loadingRun(() => this.#loadPackages(), 'access')
    const texts = currentAppLocalizations.value
    const [runner, phone] = [this.#runner, this.read(appProvider)]
    const wantsSettings = await this.read(dialogsProvider).showMessage(
      texts.installedAppsPermissionDeniedMessage,
      { confirmText: texts.settings },
    )
    if (wantsSettings) await runner.safeRun(() => phone?.openAppSettings())
  }

  /** Excludes apps made for mainland China, on machines that can tell which those are. */
  async selectSmartly(): Promise<void> {
    if (this.#apps.state.length === 0) return
    const names = await this.#runner.loadingRun(() => this.#apps.getChinaPackageNames(), 'access')
    if (names && this.mounted) this.#choice.keepOut(names, this.#apps.state)
  }

  async exportToClipboard(): Promise<void> {
    const text = currentList(this.#choice.state).join('\n')
    await this.#runner.safeRun(() => navigator.clipboard.writeText(text))
  }

  async importFromClipboard(): Promise<void> {
    await this.#runner.safeRun(async () => {
      const text = await navigator.clipboard.readText()
      if (!text || !this.mounted) return
      const names = this.#packageNamesIn(text)
      if (names.length === 0)
        throw new MessageException(currentAppLocalizations.value.clipboardNoPackageNames)
      this.#choice.select(names)
    })
  }

  /** Finds package names in a pasted text. A desktop's apps can have any name, so each name known here counts too. */
  #packageNamesIn(text: string): string[] {
    const { acceptList, rejectList } = this.#choice.state
    const installed = this.#apps.state.map(({ packageName }) => packageName)
    const known = new Set([...installed, ...acceptList, ...rejectList])
    const lines = text.split('\n').map((line) => line.trim())
    return lines.filter((line) => known.has(line) || /^[a-zA-Z]\w*(\.[a-zA-Z]\w*)+$/.test(line))
  }

  async #loadPackages(arrival?: Promise<void>): Promise<void> {
    const apps = this.#apps
    await apps.getPackages(arrival)
    const isGranted = await apps.isInstalledAppsPermissionGranted()
    if (this.mounted) this.change({ isGranted, isLoaded: true, failure: null })
  }

  #pin(): void {
    this.change({ pinned: currentList(this.#choice.state) })
  }

  get #choice() {
    return this.notifier(accessControlStateProvider)
  }

  get #apps() {
    return this.notifier(packagesProvider)
  }

  get #runner() {
    return this.notifier(taskRunnerProvider)
  }
}

export const accessVisitProvider = provide(AccessVisit, { keepAlive: false })
