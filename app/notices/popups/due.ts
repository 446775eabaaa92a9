import {
  hasTrigger,
  isRequired,
  newestFirst,
  type PlatformNotificationItem,
  type PlatformNotificationTrigger,
  shouldOfferPopup,
} from '../item.ts'
import type { LocalMarks } from '../local-marks.ts'

/** The most urgent of the notices that want to pop up at this moment. */
export async function duePopup(
  items: readonly PlatformNotificationItem[],
  trigger: PlatformNotificationTrigger,
  marks: LocalMarks,
): Promise<PlatformNotificationItem | null> {
  const isDue = async (item: PlatformNotificationItem) => {
    if (!isRequired(item)) return hasTrigger(item, trigger) && !(await marks.wasShown(item))
    // Closing the app is no way around it, whatever first brought it up.
    return hasTrigger(item, trigger) || (trigger === 'launch' && (await marks.wasShown(item)))
  }
  const offered = items
    .filter(shouldOfferPopup)
    .sort((one, other) => other.priority - one.priority || newestFirst(one, other))
  for (const item of offered) if (await isDue(item)) return item
  return null
}
