/*
 * Tests the agent programme through the API and the back office, on a fresh service for each test.
 * `as` signs in to one of the seeded accounts, invites a friend for it and returns short helpers.
 * The friend's orders and refunds, the staff's actions and the clock move the state, and the tests
 * then read balances and lists back. Requests by `ask` answer with a refusal's code, whereas a
 * refused staff action rejects.
 */
import { expect, test } from 'vitest'
import { seedEmail } from '../accounts.ts'
import { day } from '../clock.ts'
import { invitationsProgramme } from '../invitations/programme.ts'
import { testService } from '../testing/test-service.ts'
import { sampleAddress } from './terms.ts'

async function as(name: string) {
  const service = await testService()
  const account = service.accounts.get(seedEmail(name))
  const ask = service.signIn(name)
  const overview = async () => (await ask('GET user/agent/overview')).data
  // Asks for page after page until one is empty, so that sums cover the whole list and not just
  // the first 20 entries.
  const all = async (list: string, page = 1): Promise<any[]> => {
    const { data } = await ask(`GET user/agent/${list}?page=${page}&page_size=20`)
    return data.length === 0 ? [] : [...data, ...(await all(list, page + 1))]
  }
  const sum = (records: any[]) => records.reduce((sum, { amount }) => sum + amount, 0)
  /** Returns the balance, and checks that the lists add up to it. */
  const balance = async () => {
    const { balance } = await overview()
    // A commission that was refunded before it settled has a positive amount and the status
    // "reversed". It never reached the balance, so the filter drops it.
    const booked = (await all('commissions')).filter(
      (it) => it.status === 'settled' || it.amount < 0,
    )
    // Pending and approved withdrawals count as taken already; only rejected ones give their
    // amount back.
    const taken = (await all('withdrawals')).filter(({ status }) => status !== 'rejected')
    expect(sum(booked)).toBe(balance.available + balance.withdrawing + balance.withdrawn_total)
    expect(sum(taken)).toBe(balance.withdrawing + balance.withdrawn_total)
    return balance
  }
  const friend = service.use(invitationsProgramme).signUp(account, 'zoe').email
  return {
    ...service,
    account,
    ask,
    overview,
    all,
    balance,
    staff: (action: string, form = {}) => service.act(action, { agent: account.email, ...form }),
    buy: () => service.act('friendBuys', { friend, period: 'monthly' }),
    refund: () => service.act('friendIsRefunded', { friend }),
    withdraw: (amount: unknown, address = sampleAddress) =>
      ask('POST user/agent/withdraw', { amount, address }),
    issueWith: async (slug: string) =>
      (await ask(`GET user/agent/slug/check?slug=${slug}`)).data.reason,
  }
}

test('the account "agent" has long lists of every status, which add up', async () => {
  const { all, balance, ask } = await as('agent')
  const statuses = async (list: string) => new Set((await all(list)).map(({ status }) => status))
  expect(await statuses('commissions')).toEqual(
    new Set(['confirming', 'settled', 'reversed', 'held']),
  )
  expect(await statuses('invitees')).toEqual(new Set(['unpaid', 'paid', 'confirming', 'held']))
  expect(await statuses('withdrawals')).toEqual(
    new Set(['pending', 'approved', 'paid', 'rejected']),
  )
  // More than 40 different ids need at least three pages of 20, so this also covers paging.
  expect(new Set((await all('commissions')).map(({ id }) => id)).size).toBeGreaterThan(40)
  expect(await ask('GET user/agent/commissions?status=reversed')).toMatchObject({ total: 2 })
  expect((await balance()).available).toBeGreaterThan(20_000)
})

test('a friend earns an agent money in place of days: pending, then settled, and a refund takes it back', async () => {
  const { account, clock, balance, buy, refund, withdraw, staff } = await as('agent')
  // Settles the seeded orders that are still confirming, so that only the two new ones are pending
  // below.
  await staff('passConfirmationDays')
  const [{ available }, end] = [await balance(), account.plan?.expiresAt]
  await buy()
  await buy()
  // The first order earns 750 at the rate for first orders, the second 375 at the rate of the
  // agent's level.
  expect(await balance()).toMatchObject({ available, pending_confirm: 750 + 375 })
  // The plan isn't extended, because an agent earns commission in place of days.
  expect(account.plan?.expiresAt).toBe(end)
  // Takes back the later order, worth 375, before it is confirmed. Only the 750 are left to
  // settle.
  await refund()
  clock.advance(7 * day)
  expect(await balance()).toMatchObject({ available: available + 750, pending_confirm: 0 })

  const { data } = await withdraw(available + 750)
  await refund()
  // The whole balance was asked for, and then 750 of it were refunded. Declining the withdrawal
  // returns its amount, which leaves the balance from before the friend's orders.
  expect((await balance()).available).toBe(-750)
  await staff('declineWithdrawal', { withdrawal: String(data.id), reason: 'A refund' })
  expect((await balance()).available).toBe(available)
  // A declined withdrawal is closed and can't be paid afterwards.
  await expect(staff('payWithdrawal', { withdrawal: String(data.id) })).rejects.toThrow('no such')
})

test('a paused agent’s new commission is held, and a revoked one gets days again', async () => {
  const { account, all, balance, buy, withdraw, staff, overview, issueWith } = await as('agent')
  // The API lists the newest entry first, although `describeCommissions` returns the oldest first.
  const newest = async () => (await all('commissions'))[0]
  await staff('pauseAgent')
  await buy()
  await staff('passConfirmationDays')
  // The order is due by now, but being held keeps it from settling. Resuming the agent is then
  // enough to settle it, with no further wait.
  expect(await newest()).toMatchObject({ amount: 750, status: 'held' })
  expect((await withdraw(5000)).code).toBe('AGENT_NOT_ACTIVE')
  await staff('resumeAgent')
  expect(await newest()).toMatchObject({ amount: 750, status: 'settled' })

  const [before, end] = [await balance(), account.plan?.expiresAt ?? 0]
  await staff('revokeAgent')
  await buy()
  // The order after the revocation adds 7 days to the plan and no commission, while the earlier
  // balance stays.
  expect([await balance(), account.plan?.expiresAt]).toEqual([before, end + 7 * day])
  // The revoked agent's subdomain is given up, and nobody can take it during the cooldown.
  expect([(await overview()).domain, await issueWith('traveller')]).toEqual([undefined, 'cooldown'])
})

test('a withdrawal is checked, and paid as estimated', async () => {
  const { all, balance, withdraw, staff } = await as('agent')
  const { available } = await balance()
  // Each request has one fault: below the minimum, text, a fraction, one cent too much, and an
  // address with another last character.
  const refusals = [
    await withdraw(4999),
    await withdraw('5000'),
    await withdraw(5000.5),
    await withdraw(available + 1),
    await withdraw(5000, `${sampleAddress.slice(0, -1)}1`),
  ]
  expect(refusals.map(({ code }) => code)).toEqual([
    ...Array(3).fill('AMOUNT_TOO_LOW'),
    'BALANCE_TOO_LOW',
    'ADDRESS_INVALID',
  ])
  const withdrawal = String((await withdraw(10_000)).data.id)
  await staff('payWithdrawal', { withdrawal, isAddressNew: 'on' })
  // The amount of 10,000 is in cents of yuan, the payout in USDT. This one is for an address
  // marked as new.
  expect((await all('withdrawals'))[0]).toMatchObject({ status: 'paid', payout_usdt: '10.38' })
  // The amount is deducted once: paying moves it from withdrawing to withdrawn.
  expect((await balance()).available).toBe(available - 10_000)
})

test('an application needs confirmed friends and a free subdomain, which changes once in 30 days', async () => {
  const { ask, buy, clock, news, staff, overview, issueWith } = await as('demo')
  const notices: string[] = []
  news.on('notice', (_, { text }) => notices.push(text))
  const apply = (slug: string) => ask('POST user/agent/apply', { slug, contact: '@me' })
  const change = (slug: string) => ask('POST user/agent/domain/change', { slug })
  await buy()
  // The friend's new order isn't confirmed yet, so it doesn't count as the third.
  expect((await overview()).eligibility).toEqual({ paid_invitees: 2, required: 3, eligible: false })
  expect((await apply('lucky')).code).toBe('AGENT_NOT_ELIGIBLE')
  clock.advance(7 * day)
  for (const [slug, issue] of [
    ['a--b', 'invalid'],
    ['www', 'reserved'],
    ['traveller', 'taken'],
  ] as const) {
    // The check and the application have to agree on each name. The first has two hyphens in a
    // row; the last belongs to the account "agent".
    expect([await issueWith(slug), (await apply(slug)).status]).toEqual([issue, 422])
  }
  await apply('lucky')
  // An application reserves its name while in review. The second one fails because of the first,
  // before its own name is looked at.
  expect([await issueWith('lucky'), (await apply('other')).code]).toEqual([
    'taken',
    'AGENT_APPLIED',
  ])
  await staff('declineAgent', { reason: 'Tell us more' })
  // A declined applicant may apply again, even for the same name: it was never theirs, so no
  // cooldown applies.
  await apply('lucky')
  await staff('approveAgent')
  // The first approval doesn't set `changedAt`, so a change may be asked for at once.
  await change('happy')
  expect((await change('merry')).code).toBe('CHANGE_PENDING')
  await staff('approveAgent')
  expect([await issueWith('lucky'), (await change('merry')).code]).toEqual([
    'cooldown',
    'CHANGE_TOO_SOON',
  ])
  // The wait between changes and the cooldown of "lucky" both began at the approval and end
  // exactly now, so the agent can ask for the old name again.
  clock.advance(30 * day)
  expect((await change('lucky')).data.domain).toMatchObject({
    slug: 'happy',
    pending_change: { slug: 'lucky' },
  })
  // Only the staff's three decisions send notices; applying and asking for a change send none.
  expect(notices).toEqual([
    'Reason: Tell us more',
    'Your promo address is lucky.torvane.example.',
    'Your promo address is happy.torvane.example.',
  ])
})
