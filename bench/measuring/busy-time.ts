import type { CDPSession } from 'playwright-core'

/** Milliseconds for which the page's thread has worked, since "Performance.enable" was sent. */
export async function busyTime(devTools: CDPSession): Promise<number> {
  const { metrics } = await devTools.send('Performance.getMetrics')
  return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN) * 1000
}
