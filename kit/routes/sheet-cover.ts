import { type RefCallback, use, useCallback } from 'react'
import type { Route } from './route.ts'
import { RouteContext } from './route-context.ts'
import { followRoutes } from './route-motion.ts'

/** Fades a `LiquidGlassFade` out as a sheet or a dialog comes over its page, and in again as that goes or is drawn away. */
export function useCoverFade(): RefCallback<HTMLElement> {
  const route = use(RouteContext)?.route
  return useCallback(
    (element) =>
      route?.cover.follow((cover) => {
        element!.style.setProperty('--fade', cover > 0 ? `${1 - cover}` : null)
      }),
    [route],
  )
}

/** Keeps the `cover` of a route up to date, until the function it returns is called. */
export function followCover(route: Route): () => void {
  return followRoutes(route, () => {
    const cover = sheetCoverOf(route)
    if (cover !== route.cover.value) route.cover.jumpTo(cover)
  })
}

function sheetCoverOf({ above }: Route): number {
  if (above?.kind !== 'sheet' && above?.kind !== 'dialog') return 0
  // The next sheet may open while this one is still closing.
  return Math.min(Math.max(above.presence.value, above.isLeaving ? sheetCoverOf(above) : 0), 1)
}
