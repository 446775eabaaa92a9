import { expect } from 'vitest'

/** The depth of the current history entry: how many steps lead back. */
export const historyDepth = (): number => history.state?.depth ?? 0

/** To be called after a navigator is shown: the browser may still be on its way back from the last test. */
export async function untilHistoryRests(): Promise<void> {
  await expect.poll(historyDepth).toBe(0)
}
