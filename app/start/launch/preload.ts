import { platformPublicConfigProvider } from '../../platform/operations/public-config.ts'
import type { Access } from '../../state/container/scope.ts'

/** Asks for what signing in and the store need, before anybody waits for it. A failure is for those screens to tell. */
export async function preloadPlatformData(ready: Access['ready']): Promise<void> {
  const plans = import('../../store/plans.ts').then((store) => ready(store.platformPlansProvider))
  await Promise.allSettled([ready(platformPublicConfigProvider), plans])
}
