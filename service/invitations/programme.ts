/*
 * Connects invitations with the store: it listens for paid and refunded orders, and turns them
 * into days on the plans of the friend and the inviter. `circle` holds who invited whom, and each
 * friend carries their own rewards, which the operations sum up for the app. Rewards start as
 * pending and are granted once the inviter's plan has an end in the future.
 */
import { onePage } from '../http/one-page.ts'
import { Redirect } from '../pages/visit.ts'
import { programme } from '../programme.ts'
import { keepFriends, maskEmail } from './friends.ts'
import { invitationsOffice } from './office.ts'
import {
  daysOf,
  type Friend,
  giftDays,
  grantWaiting,
  type Reward,
  revoke,
  reward,
  rules,
  standing,
} from './rewards.ts'
import { seedFriends } from './seed.ts'

/** The referral programme: people invite friends, and get free days for every plan that these buy. */
export const invitationsProgramme = programme((world) => {
  const { accounts, clock, keep, news } = world
  const circle = keepFriends(world)
  const { friends, friendsOf, codeOf, linkOf } = circle
  const switches = keep('invitationSwitches', { enabled: true })
  /** Programmes that pay inviters in money add a test here: these inviters get no days. */
  const earnsMoney: ((inviter: string) => boolean)[] = []
  // Can be called at any time: rewards already granted are skipped, and without a running plan the
  // days stay pending.
  const grantTo = (email: string) =>
    grantWaiting(accounts.get(email), friendsOf(email), clock.now())

  news.on('orderPaid', (account, order) => {
    // The payer may be an inviter too, whose waiting days can be granted now that their own plan
    // runs.
    grantTo(account.email)
    const friend = friends.find(({ email }) => email === account.email)
    if (!friend) return
    // Decided at payment and kept in the reward, so a later switch doesn't change it. If false,
    // the order is still noted, with 0 days, and the friend still gets the gift.
    const earnsDays = switches.enabled && !earnsMoney.some((test) => test(friend.inviter))
    reward(friend, account, order, earnsDays)
    // Must follow `reward`, which adds the pending entry that this grants.
    grantTo(friend.inviter)
  })
  news.on('orderRefunded', (account, order) => {
    const friend = friends.find(({ email }) => email === account.email)
    // The reward is found by the order's trade number; an order that earned none, such as a
    // traffic reset, changes nothing here.
    if (friend) revoke(friend, account, accounts.get(friend.inviter), order)
  })

  // `friendsOf` returns a new array at each call, so the records can be reversed in place while
  // `friends` stays oldest first.
  return {
    ...circle,
    earnsMoney,
    seed: () => seedFriends(circle, world),
    office: invitationsOffice(circle, switches, world),
    pages: {
      'GET /invite/': ({ address }) => new Redirect(`/zhs/account/register/${address.search}`),
    },
    operations: {
      'GET user/invite/reward/overview': ({ session: { account } }) => ({
        enabled: switches.enabled,
        code: codeOf(account.email),
        link: linkOf(account.email),
        rules: rules.map(({ period, days }) => ({ period, days })),
        invitee_bonus_days: giftDays,
        stats: describeResults(friendsOf(account.email)),
      }),
      'GET user/invite/reward/records': ({ session, query }) =>
        onePage(friendsOf(session.account.email).reverse().map(describeFriend), query, 'current'),
    },
  }
})

function describeResults(friends: readonly Friend[]) {
  // Revoked rewards are left out here, so a refund lowers the days but not `paid`, which looks at
  // the full list.
  const rewards = friends.flatMap(standing)
  const days = (wanted: Reward['status']) =>
    daysOf(rewards.filter(({ status }) => status === wanted))
  return {
    invited: friends.length,
    // A refunded purchase counts too.
    paid: friends.filter(({ rewards }) => rewards.length > 0).length,
    granted_days: days('rewarded'),
    pending_days: days('pending'),
  }
}

/** Describes a friend by their last order that was not refunded, or else by their last one. Adds up the days of all. */
function describeFriend(friend: Friend) {
  const kept = standing(friend)
  // With a monthly order kept and a yearly one refunded, this tells of the monthly one and 7 days.
  // If both are refunded, it is the yearly one, as "revoked". Without orders the list is empty,
  // which gives "registered" and 0 days.
  const told = kept.length > 0 ? kept : friend.rewards.slice(-1)
  const last = told.at(-1)
  return {
    email: maskEmail(friend.email),
    status: last?.status ?? 'registered',
    registered_at: friend.registeredAt,
    period: last?.period,
    days: daysOf(told),
    rewarded_at: last?.rewardedAt,
  }
}
