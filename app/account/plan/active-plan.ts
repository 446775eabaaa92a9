import { day } from '../../common/date-time.ts'
import { active, type PlatformSubscription } from '../../platform/operations/subscription.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { restoring } from '../session/state.ts'
import { platformProfilesProvider } from './profiles.ts'

const subscriptionProvider = derive(({ watch }) => watch(platformAccountProvider).subscription)

/** The plan of the person who is signed in, for as long as they can use it; null otherwise. */
class ActivePlan extends Notifier<PlatformSubscription | null> {
  #expiry: ReturnType<typeof setTimeout> | undefined

  protected override build(): PlatformSubscription | null {
    const plan = this.watch(subscriptionProvider)
    this.onDispose(() => clearTimeout(this.#expiry))
    return plan && this.#unlessEnded(plan)
  }

  #unlessEnded(plan: PlatformSubscription): PlatformSubscription | null {
    if (!active(plan)) return null
    if (plan.expiredAt) {
      // No timer runs for longer than some weeks.
      const rest = Math.min(plan.expiredAt.getTime() - Date.now(), day)
      this.#expiry = setTimeout(() => {
        this.state = this.#unlessEnded(plan)
      }, rest)
    }
    return plan
  }
}

export const activePlanProvider = provide(ActivePlan, { keepAlive: false })

/** Whether the plan lets the person decide more about apps and the network. */
export const advancedFeaturesProvider = derive(
  ({ watch }) => watch(activePlanProvider)?.advancedFeaturesEnabled === true,
)

/**
 * The profile with the lines of the person's plan; null while there is none. When the plan gets another address, the
 * former profile stays theirs until the new one has taken its place: their chain and routes hold for it.
 */
export const platformProfileIdProvider = derive(({ watch }) => {
  const subscription = watch(subscriptionProvider)
  if (!subscription) return null
  const current = watch(currentProfileProvider)
  if (current && watch(platformProfilesProvider).has(current.id)) return current.id
  return watch(profilesProvider).find(({ url }) => url === subscription.subscribeUrl)?.id ?? null
})

/** Whether somebody is signed in, or may be, of whose plan the service has not told yet. */
export const isPlanUnknownProvider = derive(({ watch }) => {
  const account = watch(platformAccountProvider)
  return restoring(account) || (account.session !== null && account.subscription === null)
})

/** Whether the current profile is that one, and the plan covers it. */
export const canConnectProvider = derive(({ watch }) => {
  const plan = watch(activePlanProvider)
  return plan !== null && watch(currentProfileProvider)?.url === plan.subscribeUrl
})

/** Whether nothing speaks against a connection that is there: the plan is merely unknown, or covers the former lines. */
export const canGoOnProvider = derive(({ watch }) => {
  if (watch(isPlanUnknownProvider)) return true
  const isTheirs = watch(currentProfileProvider)?.id === watch(platformProfileIdProvider)
  return isTheirs && watch(activePlanProvider) !== null
})
