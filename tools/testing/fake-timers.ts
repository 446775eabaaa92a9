import { onTestFinished, vi } from 'vitest'

/** Lets the running test turn the clock and the timers, or those that are named, until it ends. */
export function fakeTimers(options?: Parameters<typeof vi.useFakeTimers>[0]): void {
  vi.useFakeTimers(options)
  onTestFinished(() => void vi.useRealTimers())
}
