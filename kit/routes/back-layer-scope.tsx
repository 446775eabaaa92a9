import { useEffect, useEffectEvent } from 'react'
import { useIsPageActive } from '../shell/page-activity.ts'
import { useRoute } from './route-context.ts'

/**
 * Stands for something open within a page, such as its search: the way back ends that first, and leaves the page only
 * then. It also ends when the person turns to another page.
 */
export function BackLayerScope({ onExit }: { onExit: () => void }) {
  const { route } = useRoute()
  const isActive = useIsPageActive()
  const exit = useEffectEvent(onExit)
  useEffect(() => {
    if (isActive) return route.addLayer(() => exit())
    exit()
  }, [route, isActive])
  return null
}
