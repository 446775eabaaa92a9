/*
 * Checks which odd values in a notice's JSON give way to a default and which make the whole feed
 * unreadable.
 */
import { expect, test } from 'vitest'
import type { Json } from '../common/records/json.ts'
import { PlatformNotificationFeed } from './item.ts'

/**
 * The given fields come last, so an `id` or `title` among them replaces the valid one.
 */
const read = (item: object) =>
  PlatformNotificationFeed.fromJson({ items: [{ id: 'a', title: 'A', ...item }] as Json }).items[0]

test.each([
  [
    { read: 'true', acknowledged: 1 },
    { read: false, acknowledged: false },
  ],
  [
    { source: 'System', published_at: 5.9 },
    { source: 'notice', publishedAt: new Date(5000) },
  ],
  [
    { action: 'store', popup: [] },
    { action: { type: 'none' }, popup: null },
  ],
  [{ action: { requires_login: 'true' } }, { action: { requiresLogin: null } }],
  [{ popup: {} }, { popup: { mode: 'normal', frequency: 'onceDevice', triggers: [] } }],
  [
    { popup: { frequency: 'every_trigger', triggers: ['Launch', 'login', 7, 'login'] } },
    { popup: { frequency: 'everyTrigger', triggers: ['login'] } },
  ],
])('reads %j leniently', (sent, item) => {
  // Fields that aren't listed are ignored, but arrays must match in length, so `['login']` also
  // proves that "Launch", 7 and the repeated "login" were dropped.
  expect(read(sent)).toMatchObject(item)
})

test.each([{ id: 5 }, { title: '' }, { summary: 5 }, { popup: { triggers: 'launch' } }])(
  'one item with %j fails the whole feed',
  (sent) => {
    expect(() => read(sent)).toThrow('expected')
  },
)
