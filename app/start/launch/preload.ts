import { platformPublicConfigProvider } from '../../platform/operations/public-config.ts'
import type { Access } from '../../state/container/scope.ts'
import { platformPlansProvider } from '../../store/plans.ts'

/** Asks for what signing in and the store need, before anybody waits for it. A failure is for those screens to tell. */
export async function preloadPlatformData(ready: Access['ready']): Promise<void> {
  await Promise.allSettled([ready(platformPublicConfigProvider), ready(platformPlansProvider)])
}
