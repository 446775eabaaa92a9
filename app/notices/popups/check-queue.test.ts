/*
 * Plays one running check through the queue: triggers during it are refused, at most one stays
 * pending, and afterwards the queue accepts again.
 */
import { expect, test } from 'vitest'
import { PlatformNotificationCheckQueue } from './check-queue.ts'

test.each([
  ['launch', ['login'], null],
  ['launch', ['connect', 'login'], 'connect'],
  ['connect', ['login', 'connect', 'login'], 'login'],
] as const)('a check for %s, and meanwhile %j, leaves %s', (first, meanwhile, pending) => {
  const queue = new PlatformNotificationCheckQueue()
  expect(queue.request(first)).toBe(first)
  for (const trigger of meanwhile) expect(queue.request(trigger)).toBeNull()
  // The calls run in this order: only the first `complete()` frees the queue for the `login`.
  expect([queue.complete(), queue.request('login'), queue.complete()]).toEqual([
    pending,
    'login',
    null,
  ])
})
