import { minute } from '../../common/date-time.ts'
import { active, type PlatformSubscription } from '../../platform/operations/subscription.ts'
import { isOver, serviceNow } from '../../platform/service-clock.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { isStartProvider } from '../../state/connection.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { restoring } from '../session/state.ts'
import { platformProfilesProvider } from './profiles.ts'

const subscriptionProvider = derive(({ watch }) => watch(platformAccountProvider).subscription)

/**
 * The plan of the signed-in account while it is usable; otherwise null.
 *
 * While connected, a plan ends only once the service confirms that, since it may have been renewed. Until then, its
 * domain routes and exit proxy stay in use too, so that no traffic is routed differently.
 */
class ActivePlan extends Notifier<PlatformSubscription | null> {
  #clock: ReturnType<typeof setTimeout> | undefined

  protected override build(): PlatformSubscription | null {
    const plan = this.watch(subscriptionProvider)
    this.onDispose(() => clearTimeout(this.#clock))
    if (!plan || !active(plan)) return null
    const end = plan.expiredAt
    if (end) {
      this.#followTo(end)
      this.listen(isStartProvider, () => this.#endUnlessConnected(end))
    }
    return plan
  }

  #followTo(end: Date): void {
    // Checks at least once a minute, since timers may stand still while the machine sleeps.
    const rest = isOver(end) ? minute : Math.min(end.getTime() - serviceNow(), minute)
    this.#clock = setTimeout(() => {
      this.#endUnlessConnected(end)
      if (this.state === null) return
      this.#followTo(end)
      if (isOver(end)) void this.notifier(platformAccountProvider).refreshAnew()
    }, rest)
  }

  #endUnlessConnected(end: Date): void {
    if (isOver(end) && !this.read(isStartProvider)) this.state = null
  }
}

export const activePlanProvider = provide(ActivePlan, { keepAlive: false })

/** Whether the plan includes the advanced settings for apps and the network. */
export const advancedFeaturesProvider = derive(
  ({ watch }) => watch(activePlanProvider)?.advancedFeaturesEnabled === true,
)

/**
 * The id of the profile with the plan's lines; null while there is none. When the plan gets another subscription URL,
 * the former profile counts until the new one is current, so that exit chain and domain routes keep applying.
 */
export const platformProfileIdProvider = derive(({ watch }) => {
  const subscription = watch(subscriptionProvider)
  if (!subscription) return null
  const current = watch(currentProfileProvider)
  if (current && watch(platformProfilesProvider).has(current.id)) return current.id
  return watch(profilesProvider).find(({ url }) => url === subscription.subscribeUrl)?.id ?? null
})

/** Whether the plan hasn't been loaded yet for a person who is signed in, or may be. */
export const isPlanUnknownProvider = derive(({ watch }) => {
  const account = watch(platformAccountProvider)
  return restoring(account) || (account.session !== null && account.subscription === null)
})

/** Whether the plan is active and the current profile is its subscription. */
export const canConnectProvider = derive(({ watch }) => {
  const plan = watch(activePlanProvider)
  return plan !== null && watch(currentProfileProvider)?.url === plan.subscribeUrl
})

/** Whether an existing connection may continue: the plan is still unknown, or active with the former subscription. */
export const canGoOnProvider = derive(({ watch }) => {
  if (watch(isPlanUnknownProvider)) return true
  const isTheirs = watch(currentProfileProvider)?.id === watch(platformProfileIdProvider)
  return isTheirs && watch(activePlanProvider) !== null
})
