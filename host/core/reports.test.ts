/*
 * Checks with fake timers which events `batchReports` holds back and which it passes on, and that
 * a new batch starts after a flush.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { CoreEvent } from '../../device/core-protocol.ts'
import { batchReports } from './reports.ts'

test('reports are batched, and may so be dropped; other events are passed on at once', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const told: unknown[] = []
  const tell = batchReports(
    ({ type }) => told.push(type),
    (reports) => told.push(reports.map(({ type }) => type)),
  )
  const say = (...types: CoreEvent['type'][]) => {
    for (const type of types) tell({ type } as CoreEvent)
    vi.runAllTimers()
  }
  say('request', 'delay', 'log', 'dns', 'dialerLoop', 'requestTraffic', 'loaded')
  say('log')
  // Single events are told as text and batches as lists, so both order and grouping show.
  expect(told).toEqual([
    'delay',
    'dialerLoop',
    'loaded',
    ['request', 'log', 'dns', 'requestTraffic'],
    ['log'],
  ])
})
