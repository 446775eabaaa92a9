import { useEffect, useEffectEvent } from 'react'
import { useIsCovered } from '../../../kit/routes/covered.ts'
import { useIsPageActive } from '../../../kit/shell/page-activity.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { type Poll, startPolling } from './polling.ts'

/** Asks again and again while the person looks at the page. It begins anew when they come back, and for another key. */
export function useActivePolling(name: string, poll: Poll, restartKey?: unknown): void {
  const canPoll = useCanPoll()
  const round = useEffectEvent(poll)
  useEffect(() => {
    if (canPoll) return startPolling(name, (stop) => round(stop))
  }, [canPoll, name, restartKey])
}

/** Whether the page around can be seen: the app is, its tab is in use, and no other page lies over it. */
export function useCanPoll(): boolean {
  const isVisible = useProvider(appVisibleProvider)
  const isActive = useIsPageActive()
  const isCovered = useIsCovered()
  return isVisible && isActive && !isCovered
}
