import { stopAll } from '../common/stop-all.ts'
import type { Route } from './route.ts'

/**
 * Calls back now, and whenever a route of the same navigator opens, moves or closes, until the function it returns is
 * called.
 */
export function followRoutes(route: Route, listener: () => void): () => void {
  const { navigator } = route
  const followEach = () =>
    stopAll(...navigator.routes.map(({ presence }) => presence.follow(listener)))
  let stopEach = followEach()
  const unfollow = navigator.follow(() => {
    stopEach()
    stopEach = followEach()
  })
  return stopAll(unfollow, () => stopEach())
}
