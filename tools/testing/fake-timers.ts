import { onTestFinished, vi } from 'vitest'

/** Fakes the clock and the timers, or those that the options name, until the running test has finished. */
export function fakeTimers(options?: Parameters<typeof vi.useFakeTimers>[0]): void {
  vi.useFakeTimers(options)
  onTestFinished(() => void vi.useRealTimers())
}
