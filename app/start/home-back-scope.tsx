import type { ReactNode } from 'react'
import { PopGuard } from '../../kit/routes/pop-guard.tsx'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { appProvider } from '../state/machine/app-plugin.ts'
import { isTelevisionProvider } from '../state/machine/facts.ts'
import { currentPageLabelProvider, navigationStateProvider } from '../state/view/navigation.ts'
import { systemActionProvider } from './system-action.ts'

/**
 * Handles going back when there is nothing left to close: on a phone this leaves the app, on a television it first
 * returns to the Connect tab. On a desktop, the browser leaves the page, and the connection continues.
 */
export function HomeBackScopeContainer({ children }: { children: ReactNode }) {
  const { read, notifier } = useContainer()
  const isDesktop = useProvider(appProvider) === null
  const goBack = async () => {
    if (read(isTelevisionProvider) && read(navigationStateProvider).currentIndex > 0) {
      notifier(currentPageLabelProvider).set('simpleConnection')
    } else {
      await notifier(taskRunnerProvider).safeRun(() => notifier(systemActionProvider).handleClose())
    }
    return false
  }
  return <PopGuard guard={isDesktop ? undefined : goBack}>{children}</PopGuard>
}
