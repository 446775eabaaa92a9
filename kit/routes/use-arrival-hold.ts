import { use, useLayoutEffect } from 'react'
import { RouteContext } from './route-context.ts'

/** Delays the opening transition of the current page a little, so that it opens with content that is still loading. */
export function useArrivalHold(isLoading: boolean): void {
  const route = use(RouteContext)?.route
  useLayoutEffect(() => (isLoading ? route?.hold() : undefined), [route, isLoading])
}
