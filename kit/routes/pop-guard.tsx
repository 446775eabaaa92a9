import { type ReactNode, useEffect, useEffectEvent } from 'react'
import type { Guard } from './route.ts'
import { useRoute } from './route-context.ts'

/**
 * Lets a person go back from the current page only when the guard, if there is one, answers yes. The guard of a first
 * page is asked as well, though that page stays whatever it answers.
 */
export function PopGuard({ guard, children }: { guard?: Guard; children: ReactNode }) {
  const { route } = useRoute()
  const ask = useEffectEvent(() => guard?.() ?? true)
  const isGuarded = guard !== undefined
  useEffect(() => (isGuarded ? route.addGuard(() => ask()) : undefined), [route, isGuarded])
  return children
}
