import { clamp } from '../motion/clamp.ts'
import type { Route } from './route.ts'

/** How the items in a page's bars move while the page opens or closes. */
export interface BarItems {
  /** Whether the items are lifted out of the page, and so stay in place while it grows or shrinks. */
  readonly lifted: boolean
  readonly moving: boolean
  readonly shown: boolean
  /** The visibility of the items, from 0 to 1, while it follows a drag; else null. */
  readonly tracking: number | null
}

/** The items of a sheet, a dialog or a page that only fades are always at rest. */
export function barItems(route: Route): BarItems {
  if (!isCard(route)) return { lifted: false, moving: false, shown: true, tracking: null }
  const above = route.above && isCard(route.above) ? route.above : undefined
  const shown = hasCome(route) && !(above && hasCome(above))
  if (route.recedesBelow && !route.isSettled) {
    const { dragProgress } = route
    const tracking = dragProgress === null ? null : clamp(1 - dragProgress / 0.6)
    return { lifted: true, moving: true, shown, tracking }
  }
  if (above?.recedesBelow && above.presence.value > 0) {
    const { dragProgress } = above
    const tracking = dragProgress === null ? null : clamp((dragProgress - 0.4) / 0.6)
    return { lifted: true, moving: true, shown, tracking }
  }
  const moving = !route.isSettled || (above !== undefined && !above.isSettled)
  return { lifted: false, moving, shown, tracking: null }
}

function isCard({ kind, navigator, recedesBelow }: Route): boolean {
  return kind === 'page' && (navigator.isMobile || recedesBelow)
}

function hasCome({ presence, isLeaving }: Route): boolean {
  return isLeaving ? presence.value === 1 : presence.value > 0
}
