/*
 * Builds a sample past by collecting events from two sources and replaying them on a shifted
 * clock. Each event is an age with a closure, and nothing in a closure happens until the replay
 * reaches it. Sign-ups, purchases and withdrawals thus pass through the ordinary programmes, at
 * the time they are meant to have.
 */
import type { Account } from '../accounts.ts'
import { day, hour } from '../clock.ts'
import { invitationsProgramme } from '../invitations/programme.ts'
import { givePlan, plans } from '../plans.ts'
import type { World } from '../programme.ts'
import { storeProgramme } from '../store/programme.ts'
import type { Agents } from './agents.ts'
import type { Ledger } from './ledger.ts'
import { requiredFriends, sampleAddress } from './terms.ts'

/** The account "agent", with three months behind it in which all has happened that can. */
export function seedAgent(agents: Agents, ledger: Ledger, world: World): void {
  const { accounts, clock } = world
  accounts.seed('agent', (account) => {
    const history = [
      ...friendsHistory(account, ledger, world),
      ...ownHistory(account, agents, ledger),
    ]
    givePlan(account, plans.premium, clock.now(), clock.now() + 200 * day)
    // The friends' events come grouped by friend, so they are sorted with the greatest age first.
    // For each one the clock goes back, the ledger catches up to that moment, and the clock
    // returns by the same amount.
    for (const [ago, run] of history.sort(([a], [b]) => b - a)) {
      clock.advance(-ago)
      ledger.catchUp()
      run()
      clock.advance(ago)
    }
  })
}

/** Something that happened `ago` seconds before now. */
type PastEvent = readonly [ago: number, run: () => unknown]

function* friendsHistory(agent: Account, ledger: Ledger, { use }: World): Generator<PastEvent> {
  const { signUp } = use(invitationsProgramme)
  const { books } = use(storeProgramme)
  for (const [index, name] of names.entries()) {
    const isEarly = index < requiredFriends
    // The early friends join 100, 99 and 98 days ago, before the application at 85 days. The other
    // 39 follow 47 hours apart: index 3 joins 39 × 47 = 1833 hours ago, index 41 only 47.
    const joined = isEarly ? (100 - index) * day : (names.length - index) * 47 * hour
    const source = isEarly || index % 4 === 0 ? 'link' : index % 7 === 0 ? 'form' : 'agent_domain'
    // Later events call this again, and count on `signUp` to return the same account for the same
    // name.
    const friend = () => signUp(agent, name, source)
    yield [joined, friend]
    // Indexes 4, 9, 14 and so on sign up but never pay.
    if (index % 5 === 4) continue
    const purchase = purchases[index % purchases.length]!
    // One refund comes 47 hours after its purchase, the other after nearly ten days, so they fall
    // on either side of `confirmDays`.
    const refund = () => books.refund(books.ordersOf(friend())[0]!)
    yield [joined - hour, () => books.sell(friend(), purchase)]
    if (index === 30) yield [joined - 2 * day, refund]
    if (index === 31) yield [joined - 10 * day, refund]
    // Runs an hour after the purchase, and needs that sale to be still the last one noted.
    if (index === 38) yield [joined - 2 * hour, () => (ledger.sales.at(-1)!.isHeld = true)]
    if (purchase.period !== 'month_price') continue
    // A monthly buyer who joined 100 days ago renews 71, 41 and 11 days ago.
    for (let ago = joined - 29 * day; ago > 0; ago -= 30 * day)
      yield [ago, () => books.sell(friend(), purchase)]
  }
}

function ownHistory({ email }: Account, agents: Agents, ledger: Ledger): PastEvent[] {
  const application = { slug: 'traveller', contact: email, channelNote: 'A blog on travelling' }
  const withdraw = (amount: number) => ledger.withdraw(email, amount, sampleAddress)
  return [
    [85 * day, () => agents.approve(agents.apply(email, application))],
    [44 * day + 3 * hour, () => ledger.pay(withdraw(20_000))],
    [
      21 * day + 8 * hour,
      () => ledger.decline(withdraw(12_050), 'This exchange takes no deposits'),
    ],
    [3 * day + 5 * hour, () => (withdraw(6000).status = 'approved')],
    [9 * hour, () => withdraw(5000)],
  ]
}

const purchases = [
  { plan_id: plans.premium.id, period: 'month_price' },
  { plan_id: plans.basic.id, period: 'year_price' },
  { plan_id: plans.ultimate.id, period: 'month_price' },
  { plan_id: plans.premium.id, period: 'quarter_price' },
]

/**
 * Positions matter: they decide who pays, what is bought and who gets a refund. The number of
 * names also sets the joining times, so one more name moves all but the early friends 47 hours
 * back.
 */
const names =
  `alba bruno carla dmitri elif farid greta hugo ida jun kaito lucia milo nadia oskar paula quentin rosa
  sven tariq ulla viktor wanda xavier yara zeno anouk bilal clara diego emil freya goran hana ivan jade kira liam mei
  nils olga pedro`.split(/\s+/)
