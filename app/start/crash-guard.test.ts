/*
 * Plays out series of app launches against BootGuard. Each call of guard() stands for a new
 * process, so what one launch knows of the one before has to come from the shared preferences or
 * from lastExit, the system's report. A launch that is evaluated but neither marked running nor
 * closed counts as failed at the next evaluation.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { testDevice } from '../../host/testing/test-device.ts'
import { Preferences } from '../common/preferences.ts'
import type { AppExitInfo, AppExitReason } from './app-exit-info.ts'
import { BootGuard, BootRecord } from './crash-guard.ts'

/**
 * Too large for a number to hold exactly, so the id has to survive storage as a bigint.
 */
const profile = 1234567890123456789n
let lastExit: AppExitInfo | undefined
let preferences: Preferences
beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue()
  lastExit = undefined
  preferences = new Preferences(testDevice().preferences)
})

/**
 * Reads lastExit when asked, so a test can set it between two launches.
 */
const guard = () => new BootGuard(preferences, async () => lastExit)
const stored = () => preferences.getBootRecord(BootRecord.fromJson)
const endedBy = (reason: AppExitReason) => {
  lastExit = { reason, timestamp: Date.now() }
}

test('leaves out more with each launch in a row that does not finish', async () => {
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'none', failures: 0 })
  // Finds the record that the first evaluation left unfinished.
  expect(await guard().evaluate(profile)).toMatchObject({
    recovery: 'skipAutoSetup',
    failures: 1,
    profile,
    confirmed: false,
  })
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'clearProfile', failures: 2 })
  // The profile is deselected, but its id is kept as the one that failed.
  expect(await stored()).toMatchObject({ profileId: null, lastFailedProfileId: profile })
  // Nothing is left to deselect.
  expect(await guard().evaluate(null)).toMatchObject({ recovery: 'skipAutoSetup', failures: 3 })
})

test('a launch that finished, or an app that was closed, is no failure', async () => {
  const finish = async () => {
    const launch = guard()
    await launch.markRunning(await launch.evaluate(profile))
    return (await stored())?.failureCount
  }
  await guard().evaluate(profile)
  // Something was left out: another launch has to show that all is well.
  expect(await finish()).toBe(1)
  // The launch before ran to its end with one failure on record, so this one leaves nothing out
  // and resets the count.
  expect(await finish()).toBe(0)

  await guard().evaluate(profile)
  await guard().markClosed()
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'none' })
})

test.each<[AppExitReason, object]>([
  ['userRequested', { recovery: 'none', failures: 0, profile: null }],
  ['lowMemory', { recovery: 'none', failures: 0, profile: null }],
  ['crash', { recovery: 'skipAutoSetup', confirmed: true }],
  ['other', { recovery: 'skipAutoSetup', confirmed: false }],
])('asks the system why the launch ended: %s', async (exitReason, decision) => {
  await guard().evaluate(profile)
  endedBy(exitReason)
  expect(await guard().evaluate(profile)).toMatchObject({ ...decision, exitReason })
  // The report is still there, but it was used up by the launch before. That launch didn't finish
  // either, so it counts as a failure without a known reason.
  expect(await guard().evaluate(profile), 'the same report counts once').toMatchObject({
    recovery: expect.not.stringContaining('none'),
    exitReason: null,
  })
})

test('what ended before the launch says nothing about it', async () => {
  // Only Date is faked, so real timers still run.
  vi.useFakeTimers({ now: 5000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  endedBy('userStopped')
  vi.setSystemTime(5001)
  // The exit at 5000 is older than this start at 5001, so it can't excuse it. The unreadable count
  // is taken as 0, which makes this failure the first.
  await preferences.saveBootRecord({ stage: 'starting', startedAt: 5001, failureCount: '?' })
  expect(await guard().evaluate(profile)).toMatchObject({ recovery: 'skipAutoSetup', failures: 1 })
})
