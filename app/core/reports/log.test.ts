import { expect, onTestFinished, test, vi } from 'vitest'
import { appLog, Log } from './log.ts'

test('stamps a line with the time at which it came', () => {
  vi.useFakeTimers({ now: new Date(2024, 4, 1, 13, 45, 9, 999) })
  onTestFinished(() => void vi.useRealTimers())
  const line = Log.fromJson({ Payload: 'Ready', dateTime: '2020-01-01 00:00:00' })
  expect(line).toEqual({ logLevel: 'info', payload: 'Ready', dateTime: '2024-05-01 13:45:09' })
  expect(appLog('Ready')).toEqual(line)
  expect(() => Log.fromJson({ LogLevel: 'loud' })).toThrow('LogLevel: expected one of')
})
