/*
 * Renders two rows: one opens the list of notices and carries the number of unread ones, the other
 * switches system notifications. The number comes from the notice feed and the switch from the
 * app's settings. Turning the switch on also asks the system for its permission, through the same
 * feed.
 */
import { formatCount } from '../common/text.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { SimpleSection } from '../elements/pages/section.tsx'
import { ListItem } from '../elements/rows/list-item.tsx'
import { useContainer, useProvider } from '../state/container/use-provider.ts'
import { appSettingProvider } from '../state/settings.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformNotificationsProvider } from './feed.ts'
import { PlatformNotificationsPage } from './open.tsx'
import './section.css'

/** The section of the Me tab with the list of notices and the switch for system notifications. */
export function NotificationsSection() {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const count = useProvider(platformNotificationsProvider, ({ unreadCount }) => unreadCount)
  const isOn = useProvider(appSettingProvider, (setting) => setting.showSystemNotifications)
  const turn = async (showSystemNotifications: boolean) => {
    // The setting changes before the permission is asked for, so the switch moves at once. A
    // refusal doesn't turn it back; it only brings the warning below.
    notifier(appSettingProvider).update((setting) => ({ ...setting, showSystemNotifications }))
    // Turning off needs no permission, so it ends here without a question or a banner.
    if (!showSystemNotifications) return
    if (await notifier(platformNotificationsProvider).requestSystemPermission()) return
    read(dialogsProvider).showBanner(texts.platformNotificationPermissionDenied, {
      level: 'warning',
    })
  }
  return (
    <SimpleSection title={texts.platformNotifications}>
      <ListItem.open
        leading={AppGlyphs.bell}
        title={texts.platformNotificationCenter}
        trailing={count > 0 && <span className="unread-count">{formatCount(count)}</span>}
        page={() => <PlatformNotificationsPage />}
      />
      <ListItem.toggle
        leading={AppGlyphs.megaphone}
        title={texts.platformNotificationSystemNotifications}
        value={isOn}
        onChanged={(value) => void turn(value)}
      />
    </SimpleSection>
  )
}
