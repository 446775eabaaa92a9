import { useEffect, useEffectEvent } from 'react'
import { useIsCovered } from '../../../kit/routes/covered.ts'
import { useIsPageActive } from '../../../kit/shell/page-activity.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { type Poll, startPolling } from './polling.ts'

/** Polls while the page is visible. Starts again when the page becomes visible again, and for a new `restartKey`. */
export function useActivePolling(name: string, poll: Poll, restartKey?: unknown): void {
  const canPoll = useCanPoll()
  const round = useEffectEvent(poll)
  useEffect(() => {
    if (canPoll) return startPolling(name, (stop) => round(stop))
  }, [canPoll, name, restartKey])
}

/** Whether the current page is visible: the app is, its tab is selected, and no other page covers it. */
export function useCanPoll(): boolean {
  const isVisible = useProvider(appVisibleProvider)
  const isActive = useIsPageActive()
  const isCovered = useIsCovered()
  return isVisible && isActive && !isCovered
}
