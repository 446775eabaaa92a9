import { expect } from 'vitest'

/** How many steps back the browser's history holds for what is open. */
export const historyDepth = (): number => history.state?.depth ?? 0

/** For after a navigator is shown: the browser may still be on its way back from the last test. */
export async function untilHistoryRests(): Promise<void> {
  await expect.poll(historyDepth).toBe(0)
}
