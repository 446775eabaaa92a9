import { createContext, type RefObject, use } from 'react'
import type { BaseNavigator } from './base-navigator.tsx'
import type { Route } from './route.ts'

/** Where something is shown. */
export interface RoutePlace {
  readonly route: Route
  readonly isLeaving: boolean
  /** What holds the view of the route. It has the keyboard at first. */
  readonly panel: RefObject<HTMLDivElement | null>
}

export const RouteContext = createContext<RoutePlace | undefined>(undefined)

/** The routes, by the elements that they are shown in. */
export const routeLayers = new WeakMap<Element, Route>()

/** For what stands outside all navigators, and has only an element. */
export function routeOf(element: Element): Route | undefined {
  const layer = element.closest('.route')
  return layer ? routeLayers.get(layer) : undefined
}

export function useRoute(): RoutePlace {
  const place = use(RouteContext)
  if (!place) throw new Error('There is no navigator around.')
  return place
}

/** The nearest navigator, on which a page opens others. */
export function useNavigator(): BaseNavigator {
  return useRoute().route.navigator
}
