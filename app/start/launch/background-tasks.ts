import { platformPublicConfigProvider } from '../../platform/operations/public-config.ts'
import type { Access } from '../../state/container/scope.ts'
import { appProvider } from '../../state/machine/app-plugin.ts'
import { leftOrderProvider } from '../../store/left-order.ts'
import { platformPlansProvider } from '../../store/plans.ts'
import { commonActionProvider } from '../../updates/common-action.tsx'
import { clearUpdateDownloads } from '../../updates/release-download.ts'

/** Starts the background tasks of a launch, for which no launch step waits. */
export function runBackgroundTasks({
  read,
  notifier,
  ready,
}: Pick<Access, 'read' | 'notifier' | 'ready'>): void {
  void preloadPlatformData(ready)
  read(leftOrderProvider)
  // Only a phone downloads updates. On a desktop, the folder of that name isn't the app's.
  if (read(appProvider)) void clearUpdateDownloads(read)
  void notifier(commonActionProvider).autoCheckUpdate()
}

/** Preloads the data for the sign-in page and the store. These show a failure themselves. */
export async function preloadPlatformData(ready: Access['ready']): Promise<void> {
  await Promise.allSettled([ready(platformPublicConfigProvider), ready(platformPlansProvider)])
}
