import { useEffect, useEffectEvent } from 'react'
import { useIsPageActive } from '../shell/page-activity.ts'
import { useRoute } from './route-context.ts'

/**
 * Stands for something open within a page, such as its search: going back closes that first, and the page only
 * then. It also closes when the person switches to another tab.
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
