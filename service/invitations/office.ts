/*
 * Builds the office section from which someone can act for invited friends without using the app.
 * `show` renders the forms and the list of friends, and each form names one of the actions below.
 * Purchases and refunds go through the store's books, whose news makes the invitations programme
 * reward or revoke days. The actions therefore don't touch rewards themselves, and return a
 * sentence that tells what happened.
 */
import { seedEmail } from '../accounts.ts'
import { html } from '../pages/html.ts'
import type { Section } from '../pages/office.ts'
import { action, checkbox, choice, hidden, table, time } from '../pages/pieces.ts'
import { isFree, plans } from '../plans.ts'
import { Refusal, type World } from '../programme.ts'
import { storeProgramme } from '../store/programme.ts'
import type { Friends } from './friends.ts'
import { daysOf, type Friend, rules, standing } from './rewards.ts'

/** Plays anybody's friends: they sign up, buy, and are refunded. */
export function invitationsOffice(
  { friends, linkOf, signUp }: Friends,
  switches: { enabled: boolean },
  { accounts, use }: World,
): Section {
  const { books } = use(storeProgramme)
  const row = (friend: Friend) => {
    // The column of purchases also lists revoked ones, with their status, but the days and the
    // refund button count only what still stands.
    const rewards = standing(friend)
    return [
      time(friend.registeredAt),
      friend.email,
      friend.inviter,
      friend.rewards.map(({ period, status }) => `${period} (${status})`).join(', '),
      daysOf(rewards),
      rewards.length > 0 && action('friendIsRefunded', 'Refund', hidden('friend', friend.email)),
    ]
  }
  const show = () => {
    // A reversed copy, because `friends` itself must stay oldest first. The table shows 12
    // friends, while the choice of a buyer offers all.
    const newest = friends.toReversed()
    const inviters = accounts.all.map(({ email }) => email)
    const emails = newest.map(({ email }) => email)
    const periods = rules.map(({ period }) => period)
    return html`
      <p>Register as a friend of demo by <a href="${linkOf(seedEmail('demo'))}">its link</a>, or let one be played.</p>
      ${action('friendSignsUp', 'A friend signs up', choice('Invited by', 'inviter', inviters))}
      ${action('friendBuys', 'The friend buys', [choice('Friend', 'friend', emails), choice('Period', 'period', periods)])}
      <h3>The newest friends</h3>
      ${table(['Signed up', 'Friend', 'Invited by', 'Bought', 'Days', ''], newest.slice(0, 12).map(row))}
      ${action('setInvitations', 'Save', checkbox('Invitations are open', 'enabled', switches.enabled))}`
  }
  return {
    title: 'Invitations',
    show,
    actions: {
      friendSignsUp(form) {
        const inviter = accounts.get(form.inviter)
        let number = 1
        // Looks for the first number whose address is free, so accounts from earlier clicks are
        // not reused.
        while (accounts.find(seedEmail(playedName(number)))) number += 1
        const { email } = signUp(inviter, playedName(number), 'link')
        return `${email} has signed up as a friend of ${inviter.email}.`
      },
      friendBuys(form) {
        const friend = accounts.get(form.friend)
        const { plan } = friend
        // The form sends the API's name for the period and the store wants its own: "yearly"
        // becomes "year_price". An unknown name becomes an empty period.
        const period = rules.find(({ period }) => period === form.period)?.sold ?? ''
        // Changing to another plan would credit their former orders, which could then not be refunded.
        const { id, name } =
          plan && !isFree(plan) ? plan : period === 'half_year_price' ? plans.basic : plans.premium
        books.sell(friend, { plan_id: id, period })
        return `${friend.email} has bought ${name}, ${form.period}.`
      },
      friendIsRefunded(form) {
        const friend = accounts.get(form.friend)
        // Relies on the books listing the newest order first. A refunded order is no longer
        // "completed", so the next refund reaches the one before it.
        const order = books.ordersOf(friend).find(({ status }) => status === 'completed')
        if (!order) throw new Refusal(404, 'ORDER_UNKNOWN', 'They have no order to refund.')
        books.refund(order)
        return `The last order of ${friend.email} is refunded.`
      },
      setInvitations(form) {
        // A cleared checkbox is missing from a submitted form, which gives false. The programme
        // reads this same object at each payment, so the change holds from the next order on.
        switches.enabled = Boolean(form.enabled)
        return `Invitations are ${switches.enabled ? 'open' : 'closed'}.`
      },
    },
  }
}

const names = ['lena', 'omar', 'sofia', 'chen', 'priya', 'noah', 'ines', 'kofi']
/**
 * The names repeat after eight but the number goes on: 1 gives lena1, 8 gives kofi8 and 9 gives
 * lena9.
 */
const playedName = (number: number) => `${names[(number - 1) % names.length]}${number}`
