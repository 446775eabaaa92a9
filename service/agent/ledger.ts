/*
 * Books the orders of invited friends and the withdrawals of agents, and derives balances from
 * them. An order enters through `noteOrder`, is settled by `catchUp` when it is due, and can be
 * reversed at any time by `noteRefund`. `stateOf` reads the state of a sale from its fields, and
 * the counts and balances rest on it. A withdrawal lowers the available balance from the moment it
 * is asked for until it is declined.
 */
import { randomBytes } from 'node:crypto'
import { day } from '../clock.ts'
import type { Friend } from '../invitations/rewards.ts'
import type { PaidOrder } from '../news.ts'
import { Refusal, type World, wrongField } from '../programme.ts'
import { yuan } from '../store/catalogue.ts'
import { type Agents, isAgent } from './agents.ts'
import {
  confirmDays,
  firstOrderRate,
  isTronAddress,
  levelOf,
  payoutOf,
  withdrawTerms,
} from './terms.ts'

/** An order of somebody's friend. Amounts are in cents, times in seconds since the epoch. */
export interface Sale {
  readonly tradeNo: string
  readonly friend: string
  readonly inviter: string
  readonly amount: number
  readonly paidAt: number
  /** Missing when the inviter was no agent at the time of the order. */
  readonly commission?: {
    readonly isFirst: boolean
    /**
     * In percent, as it was at the time of the order. A later rise in level doesn't change it.
     */
    readonly rate: number
    readonly amount: number
  }
  /** Whether the commission waits for the staff to release it. */
  isHeld: boolean
  /**
   * From this time on `catchUp` may confirm the order. The back office can bring it forward.
   */
  confirmsAt: number
  /** When the order was confirmed, which put its commission into the balance. */
  confirmedAt?: number
  refundedAt?: number
}

export interface Withdrawal {
  readonly id: number
  readonly email: string
  readonly amount: number
  readonly address: string
  readonly createdAt: number
  /**
   * The first two are open. A pending withdrawal may be paid without being approved first.
   */
  status: 'pending' | 'approved' | 'paid' | 'rejected'
  payment?: { readonly usdt: string; readonly txid: string; readonly at: number }
  reason?: string
}

/** What friends have paid and agents have withdrawn. No balance is kept: each is counted from these, and so adds up. */
export class Ledger {
  /** Oldest first, like the withdrawals. */
  readonly sales: Sale[]
  readonly withdrawals: Withdrawal[]
  readonly #agents
  readonly #clock

  constructor({ keep, clock }: World, agents: Agents) {
    const kept = keep('agentLedger', { sales: [] as Sale[], withdrawals: [] as Withdrawal[] })
    // Both lists only grow, by `push`. That keeps them oldest first and keeps the ids of
    // withdrawals unique.
    this.sales = kept.sales
    this.withdrawals = kept.withdrawals
    this.#agents = agents
    this.#clock = clock
  }

  salesOf(inviter: string): Sale[] {
    return this.sales.filter((sale) => sale.inviter === inviter)
  }

  withdrawalsOf(email: string): Withdrawal[] {
    return this.withdrawals.filter((withdrawal) => withdrawal.email === email)
  }

  /**
   * Counts friends, not orders, and also those who paid before the inviter became an agent.
   * Refunded, held and unconfirmed orders don't count.
   */
  paidFriendsOf(inviter: string): number {
    const counted = this.salesOf(inviter).filter((sale) => stateOf(sale) === 'settled')
    return new Set(counted.map(({ friend }) => friend)).size
  }

  /** `available` is negative after a refund of what was withdrawn already. */
  balanceOf(email: string) {
    const sales = this.salesOf(email)
    // Rejected withdrawals are in neither sum, which is how their amount returns to the balance.
    const taken = (...statuses: Withdrawal['status'][]) =>
      sumOf(this.withdrawalsOf(email).filter(({ status }) => statuses.includes(status)))
    const settled = earnedBy(sales.filter((sale) => stateOf(sale) === 'settled'))
    const [withdrawing, withdrawn] = [taken('pending', 'approved'), taken('paid')]
    // Held commission is in none of these figures until it is released.
    const pending = earnedBy(sales.filter((sale) => stateOf(sale) === 'confirming'))
    return {
      settled,
      withdrawing,
      withdrawn,
      pending,
      available: settled - withdrawing - withdrawn,
    }
  }

  noteOrder({ email: friend, inviter }: Friend, { tradeNo, amount }: PaidOrder): void {
    // A free order earns nothing and must not use up the friend's first order.
    if (amount === 0) return
    const agent = this.#agents.find(inviter)
    // After a refund of all earlier orders, the next one counts as the first again.
    const isFirst = !this.sales.some((sale) => sale.friend === friend && !sale.refundedAt)
    // The level is read before this sale is added, and counts settled orders only, so an order
    // can't raise its own rate.
    const rate = isFirst ? firstOrderRate : levelOf(this.paidFriendsOf(inviter)).rate
    // Rounds down to whole cents: 999 cents at a rate of 10 earn 99.
    const commission = { isFirst, rate, amount: Math.floor((amount * rate) / 100) }
    const paidAt = this.#clock.now()
    this.sales.push({
      tradeNo,
      friend,
      inviter,
      amount,
      paidAt,
      commission: isAgent(agent) ? commission : undefined,
      isHeld: isAgent(agent) && agent?.status !== 'active',
      confirmsAt: paidAt + confirmDays * day,
    })
  }

  noteRefund({ tradeNo }: PaidOrder): void {
    const sale = this.sales.find((sale) => sale.tradeNo === tradeNo)
    // Free orders were never booked, so their refund finds no sale.
    if (sale) sale.refundedAt = this.#clock.now()
  }

  /** Confirms the orders that are old enough, except those of an agent whose balance is frozen. */
  catchUp(): void {
    for (const sale of this.sales) {
      // Skips held sales even when they are due; they are confirmed by the first run after their
      // release.
      if (stateOf(sale) !== 'confirming' || this.#clock.now() < sale.confirmsAt) continue
      // Records the due time instead of the current one, so the date doesn't depend on when this
      // runs. Sales of a frozen agent stay confirming and catch up once the agent is no longer
      // frozen.
      if (this.#agents.find(sale.inviter)?.status !== 'frozen') sale.confirmedAt = sale.confirmsAt
    }
  }

  withdraw(email: string, amount: unknown, address: string): Withdrawal {
    this.#agents.active(email)
    const minimum = withdrawTerms.min_amount
    // The amount comes unchecked from the request: the text "5000" and the fraction 5000.5 are
    // refused like an amount that is too low.
    if (typeof amount !== 'number' || !Number.isInteger(amount) || amount < minimum) {
      throw wrongField('amount', 'AMOUNT_TOO_LOW', `Withdrawals start at ${yuan(minimum)}.`)
    }
    if (amount > this.balanceOf(email).available) {
      throw wrongField('amount', 'BALANCE_TOO_LOW', 'This is more than your available balance.')
    }
    if (!isTronAddress(address)) {
      throw wrongField('address', 'ADDRESS_INVALID', 'This is no TRC20 address.')
    }
    // Numbering by length works only while no withdrawal is ever removed.
    const [id, createdAt] = [this.withdrawals.length + 1, this.#clock.now()]
    const withdrawal: Withdrawal = { id, email, amount, address, createdAt, status: 'pending' }
    this.withdrawals.push(withdrawal)
    return withdrawal
  }

  /**
   * Expects an open withdrawal and doesn't check that itself; the back office looks it up with
   * `withdrawalIn`.
   */
  pay(withdrawal: Withdrawal, { isAddressNew = false } = {}): void {
    if (this.#agents.find(withdrawal.email)?.status === 'frozen') {
      throw new Refusal(409, 'AGENT_FROZEN', 'A frozen agent is not paid.')
    }
    const usdt = payoutOf(withdrawal.amount, isAddressNew)
    withdrawal.status = 'paid'
    withdrawal.payment = { usdt, txid: randomBytes(32).toString('hex'), at: this.#clock.now() }
  }

  /** Refuses the withdrawal and puts its amount back into the balance. */
  decline(withdrawal: Withdrawal, reason: string): void {
    withdrawal.status = 'rejected'
    withdrawal.reason = reason
  }
}

/**
 * The order matters: a refund outweighs a confirmation, so a settled sale leaves the balance when
 * it is refunded.
 */
export function stateOf({ refundedAt, confirmedAt, isHeld }: Sale) {
  if (refundedAt) return 'reversed'
  if (confirmedAt) return 'settled'
  return isHeld ? 'held' : 'confirming'
}

export const isOpen = ({ status }: Withdrawal): boolean =>
  status === 'pending' || status === 'approved'

export const sumOf = (entries: readonly { readonly amount: number }[]): number =>
  entries.reduce((sum, { amount }) => sum + amount, 0)

/**
 * Sales without a commission add nothing; an empty list gives 0.
 */
export const earnedBy = (sales: readonly Sale[]): number =>
  sumOf(sales.flatMap(({ commission }) => commission ?? []))
