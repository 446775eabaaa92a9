import type { ReactNode } from 'react'
import { PopGuard } from '../../kit/routes/pop-guard.tsx'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { appProvider } from '../state/machine/app-plugin.ts'
import { isTelevisionProvider } from '../state/machine/facts.ts'
import { currentPageLabelProvider, navigationStateProvider } from '../state/view/navigation.ts'
import { systemActionProvider } from './system-action.ts'

/**
 * Where the way back leads when nothing is left to close: out of the app on a phone, on a television first to the Connect
 * tab. A desktop's browser just leaves the page, and the connection goes on.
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
