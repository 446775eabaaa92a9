import type { Route } from './route.ts'

/**
 * Calls back now, and whenever one of the routes of a route's navigator comes, moves or goes, until the function it
 * returns is called.
 */
export function followRoutes(route: Route, listener: () => void): () => void {
  const { navigator } = route
  let stops: (() => void)[] = []
  const stopAll = () => {
    for (const stop of stops) stop()
  }
  const followAll = () => {
    stopAll()
    stops = navigator.routes.map(({ presence }) => presence.follow(listener))
  }
  followAll()
  const unfollow = navigator.follow(followAll)
  return () => {
    unfollow()
    stopAll()
  }
}
