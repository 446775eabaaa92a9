import { useEffect, useState } from 'react'
import { useRoute } from './route-context.ts'

/** Whether the page around has come in. Costly work, such as a camera or a long list, waits for that. */
export function useRouteSettled(): boolean {
  const { route } = useRoute()
  const [isSettled, setIsSettled] = useState(route.isSettled)
  useEffect(() => route.presence.follow(() => route.isSettled && setIsSettled(true)), [route])
  return isSettled
}
