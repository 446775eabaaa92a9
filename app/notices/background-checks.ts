import { onBeat } from '../common/tasks/beat.ts'
import { Notifier } from '../state/container/notifier.ts'
import { derive, provide } from '../state/container/provide.ts'
import { appVisibleProvider } from '../state/global-state.ts'
import { appSettingProvider } from '../state/settings.ts'
import { platformNotificationsProvider } from './feed.ts'

const isDutyProvider = derive(
  ({ watch }) => !watch(appVisibleProvider) && watch(appSettingProvider).showSystemNotifications,
)

/** Fetches the notices every 15 minutes while the app is hidden, if the system is to notify the person of new ones. */
class BackgroundChecks extends Notifier<void> {
  protected override build(): void {
    if (!this.watch(isDutyProvider)) return
    const check = () => void this.notifier(platformNotificationsProvider).refresh()
    this.onDispose(onBeat(900_000, check))
  }
}

export const backgroundChecksProvider = provide(BackgroundChecks, { keepAlive: false })
