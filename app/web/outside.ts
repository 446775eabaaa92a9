/*
 * Opens a URL through the device within the task runner, so that a failure goes to the log with
 * its cause and to the person as a localized message.
 */
import { MessageException } from '../common/exceptions.ts'
import { logFailure } from '../common/log/log.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import type { Access } from '../state/container/scope.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'

/** Opens a web page in the person's browser. A banner tells when that fails. */
export async function openOutside(
  { read, notifier }: Pick<Access, 'read' | 'notifier'>,
  url: string,
): Promise<void> {
  await notifier(taskRunnerProvider).safeRun(async () => {
    try {
      await read(deviceProvider).links.open(url)
    } catch (error) {
      // Logged here, since the exception thrown next carries only the text for the person.
      logFailure('open in browser', error)
      throw new MessageException(currentAppLocalizations.value.platformRequestFailed)
    }
  })
}
