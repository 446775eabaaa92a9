/*
 * Checks the defaults and the time stamp of log lines.
 */
import { expect, test } from 'vitest'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { appLog, Log } from './log.ts'

test('stamps a line with the time at which it came', () => {
  fakeTimers({ now: new Date(2024, 4, 1, 13, 45, 9, 999) })
  // The old `dateTime` is there to be overwritten: `upgrade` sets the current time after spreading
  // the input.
  const line = Log.fromJson({ Payload: 'Ready', dateTime: '2020-01-01 00:00:00' })
  expect(line).toEqual({ logLevel: 'info', payload: 'Ready', dateTime: '2024-05-01 13:45:09' })
  expect(appLog('Ready')).toEqual(line)
  expect(() => Log.fromJson({ LogLevel: 'loud' })).toThrow('LogLevel: expected one of')
})
