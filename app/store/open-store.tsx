import type { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { platformAccountProvider } from '../account/session/signed-in.ts'
import { runPlatformLoginAction } from '../account/sign-in/gate.tsx'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import { openPage } from '../elements/pages/open-page.ts'
import { derive, hold } from '../state/container/provide.ts'
import type { Access } from '../state/container/scope.ts'

/** The id of the plan that the store shall select. The store resets it to null. */
export const storePlanRequestProvider = hold<bigint | null>(null)

/** The plan with which the store begins; null for the first one. People with a free plan want a better one. */
export const ownPlanIdProvider = derive(({ watch }) => {
  const { subscription } = watch(platformAccountProvider)
  return subscription && !subscription.free ? subscription.planId : null
})

/** Opens the store, and selects a plan: the person's own, unless another is given. */
export function openSimpleStore(
  access: Pick<Access, 'read' | 'notifier'>,
  planId = access.read(ownPlanIdProvider),
): void {
  access.notifier(storePlanRequestProvider).set(planId)
  openPage('simpleStore', access)
}

/** Opens the account's orders. Guests have to sign in first. */
export const openStoreOrders = (
  access: Pick<Access, 'read'>,
  navigator: BaseNavigator,
): Promise<void> =>
  runPlatformLoginAction(access, navigator, () => navigator.push(() => <StoreOrdersPage />))

export const SimpleStoreView = lazyPage(
  async () => (await import('./tab/view.tsx')).SimpleStoreView,
)

const StoreOrdersPage = lazyPage(
  async () => (await import('./orders/history-page.tsx')).StoreOrdersPage,
)
