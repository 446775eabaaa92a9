/*
 * Runs `duePopup` for six launches in a row over the same notices, with a record of shown titles
 * in place of the stored marks, and compares the whole order.
 */
import { expect, test } from 'vitest'
import { PlatformNotificationItem } from '../item.ts'
import type { LocalMarks } from '../local-marks.ts'
import { duePopup } from './due.ts'

const notice = (title: string, publishedAt: number, popup: object, priority = 0) =>
  PlatformNotificationItem.fromJson({
    id: title,
    title,
    published_at: publishedAt,
    priority,
    popup: { triggers: ['launch'], ...popup },
  })

test('what keeps coming back hides nothing of its priority, and no priority hides what is required', async () => {
  const items = [
    notice('always', 9, { frequency: 'every_trigger' }),
    notice('newer', 2, {}),
    notice('older', 1, { frequency: 'daily' }),
    notice('less', 8, {}, -1),
    notice('more', 3, {}, 1),
    notice('required', 0, { mode: 'required' }),
  ]
  const shown: string[] = []
  // `always` never counts as shown, so it stays due at each launch. Once it is reached, `less`
  // with its lower priority gets no turn.
  const marks = {
    wasShown: async ({ title }) => title !== 'always' && shown.includes(title),
  } as Pick<LocalMarks, 'wasShown'> as LocalMarks
  for (let launch = 1; launch <= 6; launch++) {
    const item = await duePopup(items, 'launch', marks)
    shown.push(item!.title)
    // Stands for the acknowledgement. `required` is the last element, and `duePopup` sorts a copy,
    // so `pop()` removes just that one.
    if (item?.popup?.mode === 'required') items.pop()
  }
  expect(shown).toEqual(['required', 'more', 'newer', 'older', 'always', 'always'])
})
