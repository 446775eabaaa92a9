/*
 * Turns the ledger's sales and withdrawals, and the invited friends, into the plain objects with
 * which the API answers. Nothing here changes a record. Amounts and states come from the ledger's
 * `stateOf`, `sumOf` and `earnedBy`, so the lists follow the same rules as the balance.
 */
import { maskEmail } from '../invitations/friends.ts'
import type { Friend } from '../invitations/rewards.ts'
import { earnedBy, type Ledger, type Sale, stateOf, sumOf, type Withdrawal } from './ledger.ts'
import { levelOf, levels } from './terms.ts'

// The records of an agent, as the API answers with them.

export function describeLevel(paidFriends: number) {
  const { level, rate } = levelOf(paidFriends)
  // Takes the first higher level, so `levels` has to be in ascending order. At the top level there
  // is none, and the three fields about the next level are undefined.
  const next = levels.find((higher) => higher.level > level)
  return {
    level,
    rate,
    paid_invitees: paidFriends,
    next_level: next?.level,
    next_level_min: next?.min_paid_invitees,
    remaining: next && next.min_paid_invitees - paidFriends,
  }
}

export function describeBalance(ledger: Ledger, email: string, now: number) {
  const { available, withdrawing, pending, settled, withdrawn } = ledger.balanceOf(email)
  // `setHours` and `setDate` change this date and return it in milliseconds. `month` starts at
  // midnight only because `today` is computed before it: 17 May 15:20 becomes 17 May 0:00, then 1
  // May 0:00, in the server's time zone.
  const today = new Date(now * 1000)
  const earnedSince = (start: number) =>
    earnedBy(
      ledger.salesOf(email).filter((sale) => !sale.refundedAt && sale.paidAt * 1000 >= start),
    )
  return {
    available,
    withdrawing,
    pending_confirm: pending,
    settled_total: settled,
    withdrawn_total: withdrawn,
    today: earnedSince(today.setHours(0, 0, 0, 0)),
    month: earnedSince(today.setDate(1)),
  }
}

/** Oldest first. A commission that was settled before its refund stays settled, and a second entry takes it back. */
export function describeCommissions(sales: readonly Sale[]) {
  // Ids come from the position in `sales`: index 3 gives 7 to the earning and 8 to its reversal.
  // They stay the same only while no sale is removed or moved.
  const entries = sales.flatMap((sale, index) => {
    const { commission, confirmedAt, refundedAt } = sale
    if (!commission) return []
    const earning = {
      id: 2 * index + 1,
      created_at: sale.paidAt,
      email_masked: maskEmail(sale.friend),
      trade_no_tail: sale.tradeNo.slice(-6),
      order_amount: sale.amount,
      rule: commission.isFirst ? 'agent_first' : 'agent_level',
      rate: commission.rate,
      amount: commission.amount,
      status: confirmedAt ? 'settled' : stateOf(sale),
      settled_at: confirmedAt,
    }
    // Without a confirmation the amount never reached the balance, so a refund needs no second
    // entry; the earning itself then shows as reversed.
    if (!confirmedAt || !refundedAt) return [earning]
    const reversal = { id: earning.id + 1, created_at: refundedAt, amount: -earning.amount }
    return [earning, { ...earning, ...reversal, status: 'reversed' }]
  })
  return entries.sort((a, b) => a.created_at - b.created_at)
}

export function describeInvitees(friends: readonly Friend[], sales: readonly Sale[]) {
  // A friend whose only order was refunded counts as unpaid again.
  const standing = Map.groupBy(
    sales.filter(({ refundedAt }) => !refundedAt),
    ({ friend }) => friend,
  )
  return friends.map(({ email, registeredAt, source }, index) => {
    const bought = standing.get(email) ?? []
    // One held order outweighs settled ones, and a settled one outweighs the rest, which can only
    // be confirming here.
    const states = bought.map(stateOf)
    return {
      key: `friend-${index + 1}`,
      email_masked: maskEmail(email),
      registered_at: registeredAt,
      source,
      status: states.includes('held')
        ? 'held'
        : states.includes('settled')
          ? 'paid'
          : (states[0] ?? 'unpaid'),
      paid_total: sumOf(bought),
      commission_total: earnedBy(bought),
      first_paid_at: bought[0]?.paidAt,
    }
  })
}

export const describeWithdrawal = ({
  id,
  createdAt,
  amount,
  address,
  status,
  payment,
  reason,
}: Withdrawal) => ({
  id,
  created_at: createdAt,
  amount,
  address,
  status,
  payout_usdt: payment?.usdt,
  txid: payment?.txid,
  paid_at: payment?.at,
  reject_reason: reason,
})
