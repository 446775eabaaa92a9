import {
  hasTrigger,
  isRequired,
  newestFirst,
  type PlatformNotificationItem,
  type PlatformNotificationTrigger,
  shouldOfferPopup,
} from '../item.ts'
import type { LocalMarks } from '../local-marks.ts'

/**
 * Returns the notice that should pop up for the trigger; null without one. Required notices come first, and then those
 * with the highest priority. Of equal ones, those that pop up every time come last, or they would hide the others.
 */
export async function duePopup(
  items: readonly PlatformNotificationItem[],
  trigger: PlatformNotificationTrigger,
  marks: LocalMarks,
): Promise<PlatformNotificationItem | null> {
  const isDue = async (item: PlatformNotificationItem) => {
    if (!isRequired(item)) return hasTrigger(item, trigger) && !(await marks.wasShown(item))
    // A required notice that was shown but not acknowledged returns at the next launch, whatever its trigger.
    return hasTrigger(item, trigger) || (trigger === 'launch' && (await marks.wasShown(item)))
  }
  const offered = items
    .filter(shouldOfferPopup)
    .sort(
      (one, other) =>
        Number(isRequired(other)) - Number(isRequired(one)) ||
        other.priority - one.priority ||
        Number(isEndless(one)) - Number(isEndless(other)) ||
        newestFirst(one, other),
    )
  for (const item of offered) if (await isDue(item)) return item
  return null
}

const isEndless = ({ popup }: PlatformNotificationItem) => popup?.frequency === 'everyTrigger'
