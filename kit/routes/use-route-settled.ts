import { use, useEffect, useState } from 'react'
import { whenNothingAnimates } from '../motion/when-nothing-animates.ts'
import { RouteContext } from './route-context.ts'

/** Whether the current page's opening transition has ended. Costly work, such as a camera, waits for that. */
export function useRouteSettled(): boolean {
  const route = use(RouteContext)?.route
  const [isSettled, setIsSettled] = useState(route?.isSettled ?? true)
  useEffect(() => route?.presence.follow(() => route.isSettled && setIsSettled(true)), [route])
  return isSettled
}

/**
 * Whether the page has opened, and all other animations have ended too. It waits for those half a second at most. Work
 * that nobody sees waits for this.
 */
export function useHasArrived(): boolean {
  const isSettled = useRouteSettled()
  const [hasArrived, setHasArrived] = useState(false)
  useEffect(() => {
    if (isSettled) void whenNothingAnimates().then(() => setHasArrived(true))
  }, [isSettled])
  return hasArrived
}
