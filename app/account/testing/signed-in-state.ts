import { readSubscription } from '../../platform/operations/subscription.ts'
import { type PlatformAccountState, signedOut } from '../session/state.ts'

/** An account whose plan includes everything. `plan` overrides fields of the API's answer. */
export function signedInState(plan: object = {}): PlatformAccountState {
  const subscription = readSubscription({
    email: 'ann@home.test',
    is_free: false,
    plan_id: 1,
    plan: { name: 'Premium' },
    advanced_features_enabled: true,
    socks5_chain_enabled: true,
    u: 0,
    d: 0,
    transfer_enable: 1,
    subscribe_url: 'https://api.torvane.test/s/token',
    ...plan,
  })
  return { ...signedOut, session: 'Bearer x', subscription }
}
