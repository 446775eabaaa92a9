/*
 * Picks the unread notices published after the last stored sync, shows them oldest first, marks
 * each as sent, and then stores the time of this feed as the limit for the next.
 */
import { fromSeconds, isPlausible } from '../common/date-time.ts'
import { serviceNow } from '../platform/service-clock.ts'
import { newestFirst, type PlatformNotificationItem } from './item.ts'
import type { LocalMarks } from './local-marks.ts'
import { localNotificationService } from './local-notifications.ts'

/** Shows system notifications for notices published since the last feed. A reader's first feed shows none. */
export async function notifyNewItems(
  items: readonly PlatformNotificationItem[],
  marks: LocalMarks,
  serverTime: number,
): Promise<void> {
  // Nothing is later than Infinity, so without a stored time no notice is fresh.
  const lastSync = (await marks.lastSync()) ?? Infinity
  const fresh = items.filter(({ read, publishedAt }) => !read && +publishedAt > lastSync * 1000)
  let posted = 0
  for (const item of fresh.sort((one, other) => newestFirst(other, one))) {
    if (await marks.wasSent(item)) continue
    localNotificationService.show(item)
    await marks.markSent(item)
    // The rest stay unmarked, but the time stored below becomes the new limit, and notices
    // published up to then are no longer fresh.
    if (++posted === maxNotifications) break
  }
  // Milliseconds sent as seconds would lie far in the future and, once stored, hold back later
  // notices.
  const isTold = serverTime >= 1 && isPlausible(fromSeconds(serverTime))
  await marks.markSync(isTold ? serverTime : Math.floor(serviceNow() / 1000))
}

const maxNotifications = 3
