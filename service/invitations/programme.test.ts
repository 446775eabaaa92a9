/*
 * Plays purchases and refunds of an invited friend and checks the days that both sides gain or
 * lose. `inviting` prepares a service in which zoe has registered with the named account's code.
 * Its helpers buy and refund through the office's actions and read the results through the API, so
 * the tests cover the path from the store's news to the answers. Expected values are written as
 * sums, one term for each order or gift.
 */
import { expect, test } from 'vitest'
import { seedEmail } from '../accounts.ts'
import { day } from '../clock.ts'
import { plans } from '../plans.ts'
import { signInProgramme } from '../sign-in/programme.ts'
import { storeProgramme } from '../store/programme.ts'
import { testService } from '../testing/test-service.ts'
import { invitationsProgramme } from './programme.ts'

async function inviting(name: string) {
  const service = await testService()
  const invitations = service.use(invitationsProgramme)
  const inviter = service.accounts.get(seedEmail(name))
  const friend = invitations.signUp(inviter, 'zoe')
  const ask = service.signIn(name)
  // The plan is read at each call, so it reflects the latest order. Rounding hides the moments
  // that pass during a test, and an account without an end gives NaN. Adding 0 matters because
  // `toEqual` tells -0 from 0.
  const daysLeft = ({ plan } = inviter) =>
    Math.round(((plan?.expiresAt ?? NaN) - service.clock.now()) / day) + 0 // Never -0.
  return {
    ...service,
    invitations,
    inviter,
    friend,
    daysLeft,
    buy: (period: string) => service.act('friendBuys', { friend: friend.email, period }),
    refund: () => service.act('friendIsRefunded', { friend: friend.email }),
    stats: async () => (await ask('GET user/invite/reward/overview')).data.stats,
    records: (page = 1) => ask(`GET user/invite/reward/records?current=${page}&page_size=20`),
  }
}

test('every order lengthens the inviter’s plan, the first also the friend’s, and refunds undo both', async () => {
  const { friend, daysLeft, buy, refund, stats, records } = await inviting('demo')
  const newest = async () => (await records()).data[0]
  const before = await stats()
  expect(before).toEqual({ invited: 6, paid: 3, granted_days: 120, pending_days: 0 })
  expect(await newest()).toMatchObject({ email: 'zo***@torvane.example', status: 'registered' })

  await buy('monthly')
  await buy('yearly')
  // The inviter had 365 days and gets 7 for the monthly order and 90 for the yearly one. The
  // friend gets 30 and 365 bought days and the gift of 7 just once.
  expect([daysLeft(), daysLeft(friend)]).toEqual([365 + 7 + 90, 30 + 7 + 365])
  expect(await stats()).toMatchObject({ paid: 4, granted_days: 217 })
  expect(await newest()).toMatchObject({ status: 'rewarded', period: 'yearly', days: 97 })

  await refund()
  expect(await newest()).toMatchObject({ status: 'rewarded', period: 'monthly', days: 7 })
  await refund()
  // The second refund also takes back the gift, as it concerns the first order. `paid` stays at 4,
  // because refunded purchases count.
  expect([daysLeft(), daysLeft(friend), await stats()]).toEqual([365, 0, { ...before, paid: 4 }])
  expect(await newest()).toMatchObject({ status: 'revoked' })

  await buy('monthly')
  // Revoked rewards stay in the list, so this order is not the first and brings no second gift.
  expect(daysLeft(friend)).toBe(30)
})

test.each(['noplan', 'free', 'expired'])(
  'the days of %s wait for a plan, unless they are refunded first',
  async (name) => {
    const { inviter, use, daysLeft, buy, refund, stats } = await inviting(name)
    // A copy, because extending a plan changes its end in place and the comparison below would
    // miss that.
    const plan = structuredClone(inviter.plan)
    await buy('quarterly')
    await buy('yearly')
    await refund()
    // Of the pending 30 and 90 days, the refund revokes the 90 before they were granted, so
    // nothing is taken from the inviter.
    expect([inviter.plan, await stats()]).toMatchObject([
      plan,
      { granted_days: 0, pending_days: 30 },
    ])

    use(storeProgramme).books.sell(inviter, { plan_id: plans.basic.id, period: 'month_price' })
    // The inviter's own purchase gives the plan an end in the future, which releases the waiting
    // days: 30 bought and 30 earned.
    expect([daysLeft(), await stats()]).toMatchObject([60, { granted_days: 30, pending_days: 0 }])
  },
)

test('whoever earns money gets no days, and their friend still the gift', async () => {
  const { invitations, friend, daysLeft, buy } = await inviting('demo')
  invitations.earnsMoney.push(() => true)
  await buy('monthly')
  expect([daysLeft(), daysLeft(friend)]).toEqual([365, 37])
})

test('a registration counts for the owner of its code, who gets the list by pages, newest first', async () => {
  const { invitations, inviter, use, act, records } = await inviting('free')
  for (let count = 0; count < 20; count++) await act('friendSignsUp', { inviter: inviter.email })
  const { admit } = use(signInProgramme)
  // The space and the small letters check that a typed code is trimmed and capitalised before the
  // search.
  admit('x@home.test', 'password', {
    invite_code: ` ${invitations.codeOf(inviter.email).toLowerCase()}`,
  })
  // An unknown code from a link is let through but has no owner, so this account is missing from
  // the total: zoe, 20 played friends and x make 22.
  admit('lost@home.test', 'password', { invite_code: 'GONE', invite_source: 'global' })

  const [first, second] = [await records(1), await records(2)]
  expect([first.total, first.data.length, second.data.length]).toEqual([22, 20, 2])
  expect([first.data[0].email, second.data[1].email]).toEqual([
    'x***@home.test',
    'zo***@torvane.example',
  ])
})
