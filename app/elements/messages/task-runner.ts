import { withStack } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { type LoadingTag, loadingProvider } from '../../state/view/loading.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { dialogsProvider } from './dialogs.ts'

/** Runs tasks that a person started. A failure is logged and shown to the person, and the result is undefined. */
class TaskRunner extends Notifier<void> {
  protected override build(): void {}

  async safeRun<T>(
    task: Task<T>,
    { title, silence = true, onFailure }: RunOptions = {},
  ): Promise<T | undefined> {
    try {
      return await task()
    } catch (error) {
      const failure = withStack(error)
      commonPrint.log(title ? `${title} ===> ${failure}` : failure, 'warning')
      if (onFailure) {
        onFailure(error)
        return undefined
      }
      // The page is closing.
      if (!this.mounted) return undefined
      const texts = currentAppLocalizations.value
      const message = userFacingErrorMessage(error, texts)
      const dialogs = this.read(dialogsProvider)
      if (silence) dialogs.showBanner(message, { level: 'error' })
      else void dialogs.showAlert(message, { title: title ?? texts.tip })
      return undefined
    }
  }

  /** Like `safeRun`, but marks a view as loading meanwhile. */
  loadingRun<T>(
    task: Task<T>,
    view: LoadingTag,
    { silence = false, ...options }: RunOptions = {},
  ): Promise<T | undefined> {
    const loading = this.notifier(loadingProvider(view))
    return this.safeRun(() => loading.during(async () => task()), { silence, ...options })
  }
}

type Task<T> = () => T | Promise<T>

interface RunOptions {
  /** The title of the alert, and the prefix of the log entry. */
  title?: string
  /** Whether a banner shows the failure, instead of an alert. */
  silence?: boolean
  /** Takes the failure, which then isn't shown here. */
  onFailure?: (error: unknown) => void
}

export const taskRunnerProvider = provide(TaskRunner)
