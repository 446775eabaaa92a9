/*
 * Keeps an account's domain routes and decides when they apply. The setting class supplies the
 * storage key, the stored shape and the check, and both reading and checking rely on the same test
 * for an entry. The derived routes are filled only when the plan, the current profile and a loaded
 * value all permit it.
 */
import { activePlanProvider, platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import type { accountKeys } from '../../account/session/token-keys.ts'
import { anyJson, mapOf } from '../../common/records/kind.ts'
import {
  DomainRoute,
  type DomainRoutes,
  normalizeRoutingDomain,
} from '../../core/rules/domain-route.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import { AccountSetting } from '../account-setting.ts'

/**
 * Stored entries are cut to this number before bad ones are dropped: of 105 entries with 3 bad
 * ones among the first 100, 97 remain.
 */
export const maxRoutes = 100

/** Whether the plan includes domain routing. */
export const domainRoutingAllowedProvider = derive(
  ({ watch }) => watch(activePlanProvider)?.paid === true,
)

/** The person's domain routes. */
export class DomainRouting extends AccountSetting<DomainRoutes> {
  protected readonly initial: DomainRoutes = new Map()
  protected readonly kind = mapOf(anyJson).through<DomainRoutes>(
    (map) => new Map([...map].slice(0, maxRoutes).filter(isRoute)),
    (routes) => routes,
  )

  protected override key(keys: ReturnType<typeof accountKeys>, email: string): string {
    return keys.domainRoutes(email)
  }

  /**
   * One bad entry refuses the whole map, while reading only drops that entry.
   */
  protected override check(routes: DomainRoutes): void {
    const isSound = routes.size <= maxRoutes && [...routes].every(isRoute)
    if (isSound && this.read(domainRoutingAllowedProvider)) return
    throw new Error('Domain routing is unavailable')
  }
}

/**
 * The name must already be normalized: "Shop.TEST." fails because it would become "shop.test".
 */
const isRoute = (entry: readonly [string, unknown]): entry is [string, DomainRoute] =>
  normalizeRoutingDomain(entry[0]) === entry[0] &&
  (DomainRoute.names as readonly unknown[]).includes(entry[1])

export const domainRoutingProvider = provide(DomainRouting, { keepAlive: false })

/** The routes that apply to the current profile; none unless it is the account's. */
export const accountRoutesProvider = derive(({ watch }): DomainRoutes => {
  const { value: routes } = watch(domainRoutingProvider)
  const isInUse =
    watch(domainRoutingAllowedProvider) &&
    watch(currentProfileIdProvider) === watch(platformProfileIdProvider) &&
    routes
  return isInUse ? routes : new Map()
})
