import {
  type ReactNode,
  type RefObject,
  use,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useSyncExternalStore,
} from 'react'
import { useKeptFocus } from '../focus/use-kept-focus.ts'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { scrollWithKeys } from '../scroll/scroll-with-keys.ts'
import { useKeyboardInsetHold } from '../shell/keyboard-inset-hold.ts'
import { useIsPageActive } from '../shell/page-activity.ts'
import { useIsMobileView } from '../shell/view-scope.ts'
import { ClosedRoute, FailureBoundary, PageBoundary } from '../status/failure-boundary.tsx'
import type { BaseNavigator } from './base-navigator.tsx'
import { followHistory } from './browser-history.ts'
import { shrinkingOf } from './container/frame.ts'
import { CoveredScope, ObstructedScope, useIsCovered, useIsObstructed } from './covered.ts'
import { takeEscape } from './escape-key.ts'
import type { Route } from './route.ts'
import { RouteContext, type RoutePlace, routeLayers } from './route-context.ts'
import { followCover } from './sheet-cover.ts'
import './navigator.css'

/**
 * Shows the first page, its children, and the routes over it. Only the top one can be used, and the browser's Back
 * closes it. On a phone, a nested navigator only keeps what it had open in a wider window: its first page then uses the
 * route of the outer navigator, so that what it opens covers everything.
 */
export function Navigator({
  navigator,
  children,
}: {
  navigator: BaseNavigator
  children: ReactNode
}) {
  const routes = useSyncExternalStore(navigator.follow, () => navigator.routes)
  const isMobile = useIsMobileView()
  useLayoutEffect(() => navigator.setIsMobile(isMobile), [navigator, isMobile])
  const around = use(RouteContext)
  useWayBack(navigator, around?.route)
  const isCovered = useIsCovered()
  const isObstructed = useIsObstructed()
  const topPage = routes.findLastIndex(({ kind, isLeaving }) => kind === 'page' && !isLeaving)
  const topModal = routes.findLastIndex(({ isModal, isLeaving }) => isModal && !isLeaving)
  return (
    <div className="navigator" data-mobile={isMobile}>
      {routes.map((route, index) => (
        <Layer
          key={route.id}
          route={route}
          isTop={index >= topModal && !route.isLeaving}
          isLeaving={route.isLeaving}
          above={routes[index + 1]}
          countsAs={isMobile && routes.length === 1 ? around : undefined}
        >
          <CoveredScope value={isCovered || index < topPage}>
            <ObstructedScope value={isObstructed || index < routes.length - 1}>
              {index === 0 ? (
                <PageBoundary>{children}</PageBoundary>
              ) : (
                <FailureBoundary view={ClosedRoute}>{route.content}</FailureBoundary>
              )}
            </ObstructedScope>
          </CoveredScope>
        </Layer>
      ))}
    </div>
  )
}

/** Adds the steps back to those of the surrounding route. The outermost navigator takes browser Back and Escape. */
function useWayBack(navigator: BaseNavigator, around: Route | undefined) {
  const isActive = useIsPageActive()
  useEffect(() => (around ? () => navigator.clear() : takeEscape(navigator)), [navigator, around])
  useEffect(() => {
    if (!around) return followHistory(navigator)
    return isActive ? around.nest(navigator) : undefined
  }, [navigator, around, isActive])
}

interface LayerProps {
  route: Route
  isTop: boolean
  isLeaving: boolean
  above: Route | undefined
  countsAs: RoutePlace | undefined
  children: ReactNode
}

function Layer({ route, isTop, isLeaving, above, countsAs, children }: LayerProps) {
  const layer = useRef<HTMLDivElement>(null)
  const panel = useRef<HTMLDivElement>(null)
  const own = useMemo(() => ({ route, isLeaving, panel }), [route, isLeaving])
  const place = countsAs ?? own
  const counted = countsAs?.route ?? route
  useFocus(layer, panel, isTop)
  useRecession(layer, route.kind === 'page' ? above : undefined)
  useKeyboardInsetHold(layer, isTop || route.kind !== 'page')
  useEffect(() => void routeLayers.set(layer.current!, counted), [counted])
  useEffect(() => followCover(route), [route])
  useLayoutEffect(() => {
    // A first page has no panel, and a menu handles its keys itself.
    if (panel.current) return scrollWithKeys(panel.current)
  }, [])
  useEffect(() => {
    if (!isLeaving) return
    return route.presence.follow((presence) => {
      if (presence === 0 && !route.presence.run) route.navigator.remove(route)
    })
  }, [route, isLeaving])
  return (
    <RouteContext value={place}>
      <div ref={layer} className="route" data-modal={route.isModal} inert={!isTop}>
        {children}
      </div>
    </RouteContext>
  )
}

/** Moves the focus into the route that comes to the top, to the control that had it last. */
function useFocus(
  layer: RefObject<HTMLElement | null>,
  panel: RefObject<HTMLElement | null>,
  isTop: boolean,
) {
  const kept = useKeptFocus(layer, panel)
  const wasBelow = useRef(false)
  useLayoutEffect(() => {
    wasBelow.current ||= !isTop
    if (!isTop || layer.current?.contains(document.activeElement)) return
    // A first page, which has no panel, doesn't take the focus when it is first shown.
    if (panel.current || wasBelow.current) kept.current?.restore()
  }, [kept, layer, panel, isTop])
}

/** Moves a page aside, or shrinks it, while another page opens over it. */
function useRecession(layer: RefObject<HTMLElement | null>, above: Route | undefined) {
  useEffect(() => {
    if (above?.kind !== 'page' || !layer.current) return
    const shrinking = above.recedesBelow ? shrinkingOf(layer.current.offsetWidth) : 0
    return followWithStyles(layer.current, above.presence, (presence) => ({
      transform: above.recedesBelow
        ? `scale(${1 - shrinking * presence})`
        : `translateX(calc(var(--recession) * ${presence}))`,
    }))
  }, [layer, above])
}
