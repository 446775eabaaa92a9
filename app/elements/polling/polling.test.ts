/*
 * Runs the polling on fake timers and records when each round starts.
 */
import { expect, it, vi } from 'vitest'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { startPolling } from './polling.ts'

it('waits a second after each round, also a failed one, and begins none after its end', async () => {
  fakeTimers({ now: 0 })
  const starts: number[] = []
  startPolling('Countdown', async (stop) => {
    starts.push(Date.now())
    if (starts.length === 2) throw new Error('No answer')
    if (starts.length === 4) stop()
    await new Promise((resolve) => setTimeout(resolve, 3000))
  })
  await vi.advanceTimersByTimeAsync(60_000)
  // The first and third rounds take 3000 ms plus the pause of 1000; the second fails at once, so
  // only the pause follows.
  expect(starts).toEqual([0, 4000, 5000, 9000])
})
