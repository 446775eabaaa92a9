import { useEffect, useState } from 'react'
import { useRoute } from './route-context.ts'

/** Whether the page around has come in. Costly work, such as a camera or a long list, waits for that. */
export function useRouteSettled(): boolean {
  const { presence } = useRoute().route
  const [isSettled, setIsSettled] = useState(presence.value === 1)
  useEffect(
    () => presence.follow((value) => value === 1 && !presence.run && setIsSettled(true)),
    [presence],
  )
  return isSettled
}
