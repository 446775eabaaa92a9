/*
 * Feeds raw JSON to the readers of sessions, devices, QR codes, subscriptions and lines. The cases
 * mark where a reader is strict and throws, and where it is lenient and puts a default in place of
 * a bad value.
 */
import { expect, test } from 'vitest'
import type { JsonObject } from '../../common/records/json.ts'
import { PlatformDeviceSummary, without } from './devices.ts'
import { lineKeyed, readLineCatalog, showsTag } from './line-catalog.ts'
import { parseQrPayload } from './qr-sign-in.ts'
import { PlatformAuthSession } from './sign-in.ts'
import { readSubscription, status } from './subscription.ts'

test('rejects a session with an invalid token or field', () => {
  const read = (answer: JsonObject) => PlatformAuthSession.fromJson(answer).authData
  // An unreadable device summary does not cost the person the sign-in, whereas a bad token or
  // device id does.
  expect(read({ auth_data: 'Bearer x', device_summary: 1 })).toBe('Bearer x')
  for (const token of ['Bearer ', 'bearer x', 'Bearer x\n', 'Bearer x\0y', 'Bearer …', 7, null]) {
    expect(() => read({ auth_data: token })).toThrow()
  }
  expect(() => read({ auth_data: 'Bearer x', device_id: '1' })).toThrow()
})

test('shows at once that a device was signed out', () => {
  const device = { id: 1 }
  const summary = PlatformDeviceSummary.fromJson({
    used: 1,
    remaining: 0,
    devices: [device, { id: 2 }],
  })
  // An unknown id gives back the very same object, not a copy.
  expect(without(summary, 3n)).toBe(summary)
  expect(without(summary, 1n)).toMatchObject({ used: 0, remaining: 1, devices: [{ id: 2n }] })
  // `used` stops at 0 instead of becoming -1, and an unknown `remaining` stays unknown.
  expect(without({ ...summary, used: 0, remaining: null }, 1n)).toMatchObject({
    used: 0,
    remaining: null,
  })
  expect(PlatformDeviceSummary.fromJson({ devices: {} })).toMatchObject({ limit: 1, devices: [] })
  expect(() => PlatformDeviceSummary.fromJson({ devices: [1] })).toThrow()
})

test.each([
  '{"version":1,"qr_id":"a","scan_secret":""}',
  '{"version":2,"qr_id":"a","scan_secret":"b"}',
  '["version"]',
  'https://torvane.test',
])('a QR code with %s is no sign-in code', (text) => {
  expect(parseQrPayload(text)).toBeNull()
})

/**
 * Active by a margin of one byte: 5 + 5 = 10 is below 11. With a limit of 10 the plan counts as
 * exhausted.
 */
const plan = {
  email: 'me@home.test',
  plan_id: 1,
  plan: { name: 'Basic', reset_traffic_method: 5 },
  u: 5,
  d: 5,
  transfer_enable: 11,
  subscribe_url: 'https://torvane.test/s/token',
}
// Some cases break two rules at once, which fixes the order of the checks in `status`: a missing
// plan comes before negative traffic, and that before expiry. The expiry -9e12 is read as seconds
// and lies before the earliest time a `Date` can hold, but must still count as expired.
test.each([
  [{}, 'active'],
  [{ transfer_enable: 10 }, 'exhausted'],
  [{ expired_at: 1 }, 'expired'],
  [{ expired_at: -9e12 }, 'expired'],
  [{ expired_at: 4_000_000_000_000 }, 'active'],
  [{ expired_at: 1, u: -1 }, 'unavailable'],
  [{ plan: null, u: -1 }, 'no_subscription'],
])('with %j a plan is %s', (changes, expected) => {
  expect(status(readSubscription({ ...plan, ...changes }))).toBe(expected)
})

test('knows when a plan ends, in seconds and in milliseconds', () => {
  const end = (expired_at: number) => readSubscription({ ...plan, expired_at }).expiredAt
  // Above 253_402_300_799 a value is taken as milliseconds, and the division drops the rest:
  // 4_000_000_000_999 becomes 4_000_000_000 seconds.
  expect(end(4_000_000_000_999)).toEqual(end(4_000_000_000))
  expect(end(253_402_300_799)?.getUTCFullYear()).toBe(9999)
  // Divided by 1000, this is one second past the end of the year 9999.
  expect(() => end(253_402_300_800_000)).toThrow('Invalid subscription expiry')
})

test.each([
  { email: '' },
  { u: null },
  { subscribe_url: 'ftp://torvane.test' },
  { subscribe_url: 'https://me@torvane.test' },
  { subscribe_url: 'https:///s/token' },
])('takes no plan with %j', (changes) => {
  expect(() => readSubscription({ ...plan, ...changes })).toThrow()
})

test('shows the tags of lines that are more than the plan gives', () => {
  const tag = 'Pro'
  const ranks = [2, 3, 4, null]
  const catalog = readLineCatalog({
    current: { rank: 3 },
    lines: [...ranks.map((rank) => ({ name: 'a', tag, rank })), { name: 'b', rank: 4, unlock: {} }],
  })
  const shown = catalog.lines.map((line) => showsTag(catalog, line))
  // With the plan at rank 3, the tag is hidden for rank 2 but shown for 3, 4 and an unknown rank.
  // The last line has no tag to show.
  expect(shown).toEqual([false, true, true, true, false])
  expect(catalog.lines[4]).toMatchObject({ rate: 1, unlock: null })
  expect(lineKeyed(catalog, '')).toBeUndefined()
})
