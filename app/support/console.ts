import { platformAccountProvider } from '../account/session/signed-in.ts'
import { MessageException } from '../common/exceptions.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { quickLoginUrl } from '../platform/operations/website.ts'
import type { Access } from '../state/container/scope.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { openOutside } from '../web/outside.ts'

/**
 * Opens a page of the service's console in the browser, with the person signed in there. Nothing happens when they have
 * signed out meanwhile, or it isn't wanted any more.
 */
export async function openConsolePage(
  reach: Pick<Access, 'read' | 'notifier'>,
  redirect: string,
  isWanted = () => true,
): Promise<void> {
  const { read, notifier } = reach
  const { session } = read(platformAccountProvider)
  const url = await notifier(taskRunnerProvider).safeRun(() => {
    if (!session) throw new MessageException(currentAppLocalizations.value.platformRequestFailed)
    return quickLoginUrl(read(platformApiProvider), session, redirect)
  })
  if (url && isWanted() && read(platformAccountProvider).session === session)
    await openOutside(reach, url)
}
