import { seedEmail } from '../accounts.ts'
import { day, hour } from '../clock.ts'
import { plans } from '../plans.ts'
import type { World } from '../programme.ts'
import { storeProgramme } from '../store/programme.ts'
import type { Friends } from './friends.ts'

/** Gives "demo" a past. Two of its friends have paid and got no refund: one less than an agent needs. */
export function seedFriends({ signUp }: Friends, { accounts, clock, use }: World): void {
  const { books } = use(storeProgramme)
  const demo = accounts.get(seedEmail('demo'))
  const plan = demo.plan && { ...demo.plan }
  for (const { name, ago, period, isRefunded } of past) {
    if (accounts.find(seedEmail(name))) continue
    clock.advance(-ago)
    const friend = signUp(demo, name, period ? 'link' : 'form')
    const order = period && books.sell(friend, { plan_id: plans.basic.id, period })
    if (order && isRefunded) books.refund(order)
    clock.advance(ago)
  }
  // The year that is left of its plan already includes the days earned by its friends.
  demo.plan = plan
}

const past = [
  { name: 'mara', ago: 41 * day + 5 * hour, period: 'year_price' },
  { name: 'jonas', ago: 26 * day + 2 * hour, period: 'month_price', isRefunded: true },
  { name: 'yuki', ago: 12 * day + 7 * hour, period: 'quarter_price' },
  { name: 'tomas', ago: 5 * day + 3 * hour },
  { name: 'amira', ago: 20 * hour },
]
