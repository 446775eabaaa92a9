import { withStack } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { type LoadingTag, loadingProvider } from '../../state/view/loading.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { dialogsProvider } from './dialogs.ts'

/** Runs what a person started. A failure is logged and told to the person; then there is no result. */
class TaskRunner extends Notifier<void> {
  protected override build(): void {}

  async safeRun<T>(
    task: Task<T>,
    { title, silence = true }: RunOptions = {},
  ): Promise<T | undefined> {
    try {
      return await task()
    } catch (error) {
      const failure = withStack(error)
      commonPrint.log(title ? `${title} ===> ${failure}` : failure, 'warning')
      const texts = currentAppLocalizations.value
      const message = userFacingErrorMessage(error, texts)
      const dialogs = this.read(dialogsProvider)
      if (silence) dialogs.showBanner(message, { level: 'error' })
      else void dialogs.showAlert(message, { title: title ?? texts.tip })
      return undefined
    }
  }

  /** The same, while a view shows that it is busy. */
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
  /** Of the alert, and for the log. */
  title?: string
  /** Whether a banner tells the failure, not an alert. */
  silence?: boolean
}

export const taskRunnerProvider = provide(TaskRunner)
