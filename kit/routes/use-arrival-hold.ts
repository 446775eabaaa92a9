import { use, useLayoutEffect } from 'react'
import { RouteContext } from './route-context.ts'

/** Keeps the page around from coming in for a moment, so that it comes with what it is still loading. */
export function useArrivalHold(isLoading: boolean): void {
  const route = use(RouteContext)?.route
  useLayoutEffect(() => (isLoading ? route?.hold() : undefined), [route, isLoading])
}
