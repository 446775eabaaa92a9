import { sessionProvider } from '../account/session/signed-in.ts'
import { MessageException } from '../common/exceptions.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { supportTicketUrl } from '../platform/operations/website.ts'
import type { Access } from '../state/container/scope.ts'
import { outsideProvider } from '../state/machine/outside.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'

/**
 * Opens the person's support tickets in the browser, and signs them in there. Does nothing if they have signed out
 * meanwhile, or `isWanted` returns false.
 */
export async function openTickets(
  { read, notifier }: Pick<Access, 'read' | 'notifier'>,
  isWanted = () => true,
): Promise<void> {
  const session = read(sessionProvider)
  const url = await notifier(outsideProvider).once(`tickets ${session}`, () =>
    notifier(taskRunnerProvider).safeRun(() => {
      if (!session) throw new MessageException(currentAppLocalizations.value.platformRequestFailed)
      return supportTicketUrl(read(platformApiProvider), session)
    }),
  )
  if (url && isWanted() && read(sessionProvider) === session)
    await read(dialogsProvider).openOutside(url)
}
