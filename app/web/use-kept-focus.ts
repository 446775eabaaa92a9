import { type RefObject, useLayoutEffect } from 'react'
import { useRoute } from '../../kit/routes/route-context.ts'

/** When what had the focus has gone, gives it to the heir, or else to the page. */
export function useKeptFocus(heir?: RefObject<HTMLElement | null>): void {
  const { route, panel } = useRoute()
  useLayoutEffect(() => {
    if (document.activeElement !== document.body || route.isLeaving) return
    const element = heir?.current ?? panel.current
    element?.focus({ preventScroll: true })
  })
}
