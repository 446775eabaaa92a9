import type { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { lazyPage } from '../elements/pages/lazy-page.tsx'
import type { Access } from '../state/container/scope.ts'
import { platformNotificationsProvider } from './feed.ts'

/** Opens the list of all notices and, if `itemId` is given, that notice over it. */
export function openPlatformNotifications(navigator: BaseNavigator, itemId?: string): void {
  void navigator.push(() => <PlatformNotificationsPage itemId={itemId} />)
}

/** Opens a notice at once. It is shown as read once the service has stored that. */
export function readNotice(
  { notifier }: Pick<Access, 'notifier'>,
  navigator: BaseNavigator,
  itemId: string,
): void {
  void notifier(platformNotificationsProvider).markRead(itemId)
  openNoticeDetails(navigator, itemId)
}

export function openNoticeDetails(navigator: BaseNavigator, itemId: string): void {
  void navigator.push(() => <PlatformNotificationDetailPage itemId={itemId} />)
}

export const PlatformNotificationsPage = lazyPage(
  async () => (await import('./centre-page.tsx')).PlatformNotificationsPage,
)
const PlatformNotificationDetailPage = lazyPage(
  async () => (await import('./detail-page.tsx')).PlatformNotificationDetailPage,
)
