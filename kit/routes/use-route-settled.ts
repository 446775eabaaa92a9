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

/** Whether then all other animations have ended too, or half a second has passed. Invisible work waits for that. */
export function useHasArrived(): boolean {
  const isSettled = useRouteSettled()
  const [hasArrived, setHasArrived] = useState(false)
  useEffect(() => {
    if (isSettled) void whenNothingAnimates().then(() => setHasArrived(true))
  }, [isSettled])
  return hasArrived
}
