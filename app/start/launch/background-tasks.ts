import { platformPublicConfigProvider } from '../../platform/operations/public-config.ts'
import type { Access } from '../../state/container/scope.ts'
import { leftOrderProvider } from '../../store/left-order.ts'
import { platformPlansProvider } from '../../store/plans.ts'
import { commonActionProvider } from '../../updates/common-action.tsx'
import { clearUpdateDownloads } from '../../updates/release-download.ts'

/** What a launch sets going beside its steps. */
export function runErrands({
  read,
  notifier,
  ready,
}: Pick<Access, 'read' | 'notifier' | 'ready'>): void {
  void preloadPlatformData(ready)
  read(leftOrderProvider)
  void clearUpdateDownloads(read)
  void notifier(commonActionProvider).autoCheckUpdate()
}

/** Asks for what signing in and the store need, before anybody waits for it. A failure is for those screens to tell. */
export async function preloadPlatformData(ready: Access['ready']): Promise<void> {
  await Promise.allSettled([ready(platformPublicConfigProvider), ready(platformPlansProvider)])
}
