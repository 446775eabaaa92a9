import { expect, test } from 'vitest'
import type { JsonObject } from '../common/records/json.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { inviteDuration } from './duration.ts'
import { PlatformInviteOverview, PlatformInviteRecordPage, topRule } from './records.ts'

test('an overview loses only invalid values', () => {
  const overview = PlatformInviteOverview.fromJson({
    enabled: 'true',
    invitee_bonus_days: '7',
    stats: [],
    rules: [
      { period: 'quarterly', days: 7.9 },
      { period: 'month_price', days: 5 },
      { period: 'yearly', days: 0.9 },
      'monthly',
      { period: 'half_yearly', days: 90 },
      { period: 'monthly', days: 90 },
    ],
  })
  expect(overview).toEqual({
    enabled: false,
    code: '',
    link: '',
    inviteeBonusDays: 0,
    stats: { invited: 0, paid: 0, grantedDays: 0, pendingDays: 0 },
    rules: [
      { period: 'quarter', days: 7 },
      { period: 'halfYear', days: 90 },
      { period: 'month', days: 90 },
    ],
  })
  expect(topRule(overview)).toBe(overview.rules[1])
})

test('a record with invalid values counts as a friend who has only registered', () => {
  const odd = { status: 'Rewarded', registered_at: 5.9, rewarded_at: 0, period: 3, days: '7' }
  expect(PlatformInviteRecordPage.fromJson({ data: [odd] })).toEqual({
    items: [
      {
        email: '',
        status: 'registered',
        registeredAt: new Date(5000),
        rewardedAt: null,
        period: null,
        days: 0,
      },
    ],
    total: 0,
  })
})

test.each<JsonObject>([
  { data: {} },
  { data: [5] },
  { data: [{ email: 5 }] },
  { data: [{ registered_at: 9e12 }] },
])('the page %j can’t be read', (page) =>
  expect(() => PlatformInviteRecordPage.fromJson(page)).toThrow('expected'),
)

test('only whole months of 30 days are told as months', () => {
  expect(
    [0, 1, 29, 30, 45, 60].map((days) => inviteDuration(currentAppLocalizations.value, days)),
  ).toEqual(['0 days', '1 day', '29 days', '1 month', '45 days', '2 months'])
})
