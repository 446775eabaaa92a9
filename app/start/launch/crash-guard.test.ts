/*
 * Plays launches in a row, where each `evaluate` is the start of one. A launch that isn't followed
 * by `markRunning` or `markClosed` looks unfinished to the next. Every guard is new, as after a
 * restart, so only the stored record and the reported exit carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { LastExit } from '../../../device/system.ts'
import { testDevice } from '../../../host/testing/test-device.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { Preferences } from '../../common/machine/preferences.ts'
import { BootGuard, BootRecord } from './crash-guard.ts'

/**
 * This is above 9007199254740991, the largest safe integer of a number, so an id that was stored
 * as a number would come back changed.
 */
const profile = 1234567890123456789n
let lastExit: LastExit | undefined
let preferences: Preferences
beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue()
  lastExit = undefined
  preferences = new Preferences(testDevice().preferences)
})

const guard = () => new BootGuard(preferences, { lastExit: async () => lastExit })
const stored = () => preferences.getBootRecord(BootRecord.fromJson)
const endedBy = (reason: number) => {
  lastExit = { reason, timestamp: Date.now() }
}

test('leaves out more with each launch in a row that does not finish', async () => {
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'none', failures: 0 })
  // The first launch has stored `starting` with 0 failures, so this one counts 0 + 1 = 1. The next
  // counts 2, which is enough to deselect the profile.
  expect(await guard().evaluate(profile)).toMatchObject({
    recovery: 'skipAutoSetup',
    failures: 1,
    profile,
    confirmed: false,
  })
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'clearProfile', failures: 2 })
  expect(await stored()).toMatchObject({ profileId: null, lastFailedProfileId: profile })
  // There is no profile left to deselect.
  expect(await guard().evaluate(null)).toMatchObject({ recovery: 'skipAutoSetup', failures: 3 })
})

test('a launch that finished, or an app that was closed, is no failure', async () => {
  const finish = async () => {
    const launch = guard()
    await launch.markRunning(await launch.evaluate(profile))
    return (await stored())?.failureCount
  }
  await guard().evaluate(profile)
  // The failure count is kept, because this launch has skipped a step.
  expect(await finish()).toBe(1)
  // The launch before reached `running`, so this one skips nothing, and finishing it resets the
  // count.
  expect(await finish()).toBe(0)

  await guard().evaluate(profile)
  await guard().markClosed()
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'none' })
})

// The codes are indexes into the list of exit reasons. An external stop clears the launch of
// suspicion, while `other` counts as a failure that isn't confirmed as a crash.
test.each([
  [10, 'userRequested', { recovery: 'none', failures: 0, profile: null }],
  [3, 'lowMemory', { recovery: 'none', failures: 0, profile: null }],
  [4, 'crash', { recovery: 'skipAutoSetup', confirmed: true }],
  [13, 'other', { recovery: 'skipAutoSetup', confirmed: false }],
])('asks the system why the launch ended: %d for %s', async (code, exitReason, decision) => {
  await guard().evaluate(profile)
  endedBy(code)
  expect(await guard().evaluate(profile)).toMatchObject({ ...decision, exitReason })
  // The exit's time is now stored as handled, so its reason is ignored and the launch in between
  // counts as failed. That makes 1 failure after an external stop and 2 after the others, so the
  // recovery differs but is never `none`.
  expect(await guard().evaluate(profile), 'the same report counts once').toMatchObject({
    recovery: expect.not.stringContaining('none'),
    exitReason: null,
  })
})

test('a tab that is closed during a launch is no crash, whatever the clock showed', async () => {
  fakeTimers({ toFake: ['Date'] })
  const hour = 3_600_000
  const launchAt = async (time: number) => {
    vi.setSystemTime(time)
    return (await guard().evaluate(profile)).recovery
  }
  const closeAt = (time: number) => {
    vi.setSystemTime(time)
    endedBy(10)
  }
  expect(await launchAt(9 * hour)).toBe('none')
  closeAt(9 * hour + 1)
  // The stored start, 9 h, is later than the present, 1 h. The times can't be compared, so an exit
  // that hasn't been handled is taken as the end of that launch.
  expect(await launchAt(hour), 'the clock has been set right').toBe('none')
  closeAt(hour + 1)
  // This exit, at 1 h + 1 ms, is earlier than the handled one at 9 h + 1 ms. It still counts,
  // because a handled exit is recognized by an equal time and not by order.
  expect(await launchAt(9 * hour), 'and is ahead again').toBe('none')
  closeAt(2 * hour)
  expect(await launchAt(2 * hour + 1), 'set right during the launch').toBe('none')
  // The last exit, at 2 h, was handled by the launch before, so nothing explains why that launch
  // didn't finish.
  expect(await launchAt(2 * hour + 2), 'a crash').toBe('skipAutoSetup')
})

test('what ended before the launch says nothing about it', async () => {
  fakeTimers({ now: 5000, toFake: ['Date'] })
  endedBy(11)
  vi.setSystemTime(5001)
  // The exit at 5000 is 1 ms older than this start, so its reason isn't used. The count can't be
  // read and falls back to 0, which makes this failure number 1.
  await preferences.saveBootRecord({ stage: 'starting', startedAt: 5001, failureCount: '?' })
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'skipAutoSetup', failures: 1 })
})
