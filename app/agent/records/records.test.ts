/*
 * Tests the agent records together with the badge, row and rule texts made from them, mostly with
 * values that are missing, malformed or at a limit. `overviewWith` builds a parsed overview from
 * changed fields, changed rules and changed withdrawal terms, in this order. The expected texts
 * are in English and exact, so a change of wording or format fails here too.
 */
import { expect, test } from 'vitest'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { agentStatusBadge } from '../badge.tsx'
import { agentCny, agentRate, agentUsdt } from '../formats.ts'
import { commissionRow, withdrawalRow } from '../ledger/rows.ts'
import { agentRuleSections } from '../rules/sections.ts'
import { overviewWith } from '../testing/overview.ts'
import { PlatformAgentCommission, PlatformAgentWithdrawal } from './ledger.ts'
import { hasLedger, host, missing, progress } from './overview.ts'
import { isAgentSlugWellFormed, PlatformAgentSlugCheck } from './slug.ts'

const texts = currentAppLocalizations.value

test('unknown values get their defaults, and what should be an object but isn’t counts as missing', () => {
  // The slug is a number, the URL has no scheme and the status isn't a known one. None of these
  // may fail the overview.
  const domain = { slug: 7, url: 'lucky.torvane.example', status: 'moving' }
  // More friends have paid than are required, and `eligible` is the text 'true', which doesn't
  // count as true.
  const eligibility = { paid_invitees: 5, required: 3, eligible: 'true' }
  const overview = overviewWith(
    { status: 'active', balance: 'none', domain, eligibility },
    {},
    { cny_per_usdt: 7.2 },
  )
  expect(overview).toMatchObject({
    domain: { slug: '7', status: 'unknown' },
    eligibility: { eligible: false },
    rules: { withdraw: { cnyPerUsdt: '7.2' } },
  })
  // There is no ledger although the status is active, because the balance isn't an object. With 5
  // of 3 paid, the difference of -2 becomes 0 missing, and the progress stops at 1.
  expect([
    hasLedger(overview),
    missing(overview.eligibility),
    progress(overview.eligibility),
  ]).toEqual([false, 0, 1])
  // `URL.parse` returns null for a text without a scheme, so the text itself is returned.
  expect(host(overview.domain!)).toBe('lucky.torvane.example')
  expect(host({ ...overview.domain!, url: 'https://a.example/b' })).toBe('a.example')
})

// Unlike a part that isn't an object, a part with a wrong field isn't dropped: `today` as text or
// `slug` as a boolean fails the overview. The decimal texts need digits on both sides of a point,
// and the exchange rate must be above zero.
test.each([
  [{ balance: { available: 1, today: '1' } }, {}, 'balance.today'],
  [{ domain: { slug: true, url: '' } }, {}, 'domain.slug'],
  [{}, { cny_per_usdt: '0.00' }, 'exchange rate'],
  [{}, { cny_per_usdt: '7,2' }, 'Invalid decimal'],
  [{}, { inactive_address_fee_usdt: '.5' }, 'Invalid decimal'],
])('an overview with %j %j fails as a whole', (fields, withdraw, message) => {
  expect(() => overviewWith(fields, {}, withdraw)).toThrow(message)
})

// "Active" falls back to `none`, so the badge shows the progress of the application. An individual
// rate of 20 wins over 15, and a level of 1e20 is shown as a dash while its rate remains.
test.each([
  [{ status: 'Active' }, '1 / 3', 'accent'],
  [{ eligibility: { paid_invitees: 4, required: 3, eligible: true } }, '4 / 3', 'success'],
  [{ status: 'active' }, 'Active', 'accent'],
  [
    { status: 'active', level: { level: 3, rate: 15, rate_override: 20, paid_invitees: 0 } },
    'L3 · 20%',
    'accent',
  ],
  [{ status: 'active', level: { level: 1e20, rate: 9, paid_invitees: 0 } }, 'L— · 9%', 'accent'],
])('the badge of %j is %s', (fields, label, tone) => {
  expect(agentStatusBadge(texts, overviewWith(fields))).toEqual({ label, tone })
})

test('subdomains must be well-formed, and have a reason exactly when they aren’t available', () => {
  // The first three are valid, up to the limit of 20 characters. The others are empty, have a
  // hyphen at an end or two in a row, contain a capital or are one character too long.
  const slugs = ['a', 'a-1', 'a'.repeat(20), '', '-a', 'a-', 'a--b', 'A', 'a'.repeat(21)]
  expect(slugs.filter(isAgentSlugWellFormed)).toEqual(slugs.slice(0, 3))
  const reasonOf = (fields: object) =>
    PlatformAgentSlugCheck.fromJson({ slug: 'a', hostname: 'a.b', ...fields }).reason
  // An unavailable slug without a reason gets `unknown`, and an available one loses the reason
  // that was sent with it.
  expect([{}, { reason: 'taken' }, { available: true, reason: 'taken' }].map(reasonOf)).toEqual([
    'unknown',
    'taken',
    null,
  ])
})

test('amounts and rates are written exactly', () => {
  // Amounts are in cents. The negative sign is the minus character "−", not a hyphen.
  expect([-1n, 99_999n, 100_000_000n].map((cents) => agentCny(cents))).toEqual([
    '−¥0.01',
    '¥999.99',
    '¥1,000,000.00',
  ])
  // A signed zero gets a plus, and a negative amount in USDT is shown as zero.
  expect([agentCny(0n, { signed: true }), agentUsdt(-250n), agentUsdt(5n)]).toEqual([
    '+¥0.00',
    '0.00',
    '0.05',
  ])
  // Rates are rounded to at most two decimals, so 12.001 loses its fraction while 7.25 keeps it.
  expect([10, 12.001, 12.5, 7.25].map(agentRate)).toEqual(['10%', '12%', '12.5%', '7.25%'])
})

test('the rules go up by level, and their example loses no cent', () => {
  // The levels are sent in descending order and without level 2, so the result shows that they are
  // sorted and that gaps are kept.
  const levels = [4, 3, 1].map((level) => ({
    level,
    min_paid_invitees: level - 1,
    rate: level * 5,
  }))
  const [, rates, withdrawals] = agentRuleSections(
    texts,
    overviewWith({}, { first_order_rate: 4.1, levels }),
  )
  expect(rates?.lines.slice(1, 3)).toEqual([
    'L1: 5% from the start;',
    'L3: 15% from 2 paid invites;',
  ])
  // ¥1.23 is 4.1% of ¥30. In floating point, 4.1 * 30 falls just below 123, and rounding that down
  // would lose a cent.
  expect(rates?.example).toMatch(/earn ¥1\.23;.* L3 .* ¥15\.00/)
  expect(withdrawals?.lines[1]).toBe('1 USDT = ¥7.20;')
  expect(agentRuleSections(texts, overviewWith())[1]?.example).toBeUndefined()
})

test('an implausible rate or time is shown as a dash, and no amount is computed from it', () => {
  const levels = [{ level: 1, min_paid_invitees: 0, rate: 5 }]
  const overview = overviewWith({}, { first_order_rate: 1e308, levels })
  const rates = agentRuleSections(texts, overview)[1]
  expect([rates?.lines[0], rates?.example]).toEqual([expect.stringContaining(' —'), undefined])
  // The time in seconds lies beyond the range of a JavaScript date, and the rate is finite but
  // absurd. The withdrawal below reuses the entry for its id, time, amount and address.
  const entry = { id: 1, created_at: 1e15, amount: 1, address: '', rate: 1e308 }
  const commission = PlatformAgentCommission.fromJson(entry)
  expect(commissionRow(commission, texts).subtitle).toBe('Level — · order ¥0.00 · —')
  const withdrawal = PlatformAgentWithdrawal.fromJson({ ...entry, payout_usdt: 'NaN' })
  expect(withdrawalRow(withdrawal, texts).amount.label).toBe('—')
})

test('a negative commission is a refund whatever its status, and a withdrawal tells all that is known', () => {
  // The date is built in local time, where month 2 is March, so that the expected texts don't
  // depend on the time zone of the machine.
  const entry = { id: 1, created_at: new Date(2024, 2, 7, 9, 5).getTime() / 1000 }
  const commission = PlatformAgentCommission.fromJson({ ...entry, amount: -500, status: 'settled' })
  expect(commissionRow(commission, texts)).toMatchObject({
    subtitle: 'Order refunded · 2024-03-07',
    amount: { label: '−¥5.00', tone: 'error' },
    status: { label: 'Settled' },
  })
  // No payout is given, so the amount is a dash. The address has 13 characters, the shortest
  // length that is abbreviated.
  const withdrawal = PlatformAgentWithdrawal.fromJson({
    ...entry,
    amount: 1,
    address: 'T123456789abc',
    txid: 'f0',
    reject_reason: 'No',
  })
  expect(withdrawalRow(withdrawal, texts)).toMatchObject({
    subtitle: '2024-03-07 09:05 · T12345…9abc',
    amount: { label: '—' },
    details: ['Transaction: f0', 'Reason: No'],
  })
})
