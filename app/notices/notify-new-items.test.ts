/*
 * Checks which time `notifyNewItems` stores as the last sync, using empty feeds so that no
 * notification is involved.
 */
import { expect, test } from 'vitest'
import { platformConfigProvider } from '../platform/config/load.ts'
import { platformConfig } from '../platform/testing/test-platform.ts'
import { override } from '../state/container/container.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { LocalMarks } from './local-marks.ts'
import { notifyNewItems } from './notify-new-items.ts'

test('a time of the service that makes no sense is not kept, and one that was is replaced', async () => {
  const state = await testContainer([override(platformConfigProvider, platformConfig())])
  const marks = await LocalMarks.ofReader(state)
  const now = Math.floor(Date.now() / 1000)
  for (const time of [0, 1_700_000_000_000, 2 ** 53]) {
    // Leaves `lastSync` undefined, so a time stored in an earlier round can't account for the
    // result below.
    await marks.markSync(2 ** 53)
    expect(await marks.lastSync()).toBeUndefined()
    await notifyNewItems([], marks, time)
    expect(await marks.lastSync(), `after ${time}`).toBeGreaterThanOrEqual(now)
    expect(await marks.lastSync(), `after ${time}`).toBeLessThan(now + 600)
  }
  // 5 is long past but plausible, so it is kept even though a later time was stored before.
  await notifyNewItems([], marks, 5)
  expect(await marks.lastSync()).toBe(5)
})
