import { use, useEffect, useState } from 'react'
import { whenNothingAnimates } from '../motion/when-nothing-animates.ts'
import { RouteContext } from './route-context.ts'

/** Whether the page around, if there is one, has come in. Costly work, such as a camera, waits for that. */
export function useRouteSettled(): boolean {
  const route = use(RouteContext)?.route
  const [isSettled, setIsSettled] = useState(route?.isSettled ?? true)
  useEffect(() => route?.presence.follow(() => route.isSettled && setIsSettled(true)), [route])
  return isSettled
}

/** Whether after that all else has come to rest too, or has had its time. Work that nobody sees yet waits for that. */
export function useHasArrived(): boolean {
  const isSettled = useRouteSettled()
  const [hasArrived, setHasArrived] = useState(false)
  useEffect(() => {
    if (isSettled) void whenNothingAnimates().then(() => setHasArrived(true))
  }, [isSettled])
  return hasArrived
}
