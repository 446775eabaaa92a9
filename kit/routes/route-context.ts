import { createContext, type RefObject, use } from 'react'
import type { BaseNavigator } from './base-navigator.tsx'
import type { Route } from './route.ts'

/** The route in which a component is shown. */
export interface RoutePlace {
  readonly route: Route
  readonly isLeaving: boolean
  /** The element that holds the route's view. It gets the focus when the route opens. */
  readonly panel: RefObject<HTMLDivElement | null>
}

export const RouteContext = createContext<RoutePlace | undefined>(undefined)

/** The routes, by the elements that they are shown in. */
export const routeLayers = new WeakMap<Element, Route>()

/** Finds the route of an element, for components outside of all navigators. */
export function routeOf(element: Element): Route | undefined {
  const layer = element.closest('.route')
  return layer ? routeLayers.get(layer) : undefined
}

export function useRoute(): RoutePlace {
  const place = use(RouteContext)
  if (!place) throw new Error('There is no navigator around.')
  return place
}

/** The nearest navigator, with which a page opens others. */
export function useNavigator(): BaseNavigator {
  return useRoute().route.navigator
}
