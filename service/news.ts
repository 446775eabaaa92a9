import type { EventEmitter } from 'node:events'
import type { Account } from './accounts.ts'
import type { SentFields } from './programme.ts'

/** How programmes hear of each other. All listeners have run when `emit` returns. */
export type News = EventEmitter<{
  /** Before an account is created from these fields. A listener may throw a `Refusal` to prevent it, and changes nothing. */
  registering: [sent: SentFields]
  registered: [account: Account, sent: SentFields]
  /** Once for each order, after the account has received what it bought. */
  orderPaid: [account: Account, order: PaidOrder]
  orderRefunded: [account: Account, order: PaidOrder]
  /** Adds a notice for the account. */
  notice: [account: Account, notice: { title: string; text: string }]
}>

export interface PaidOrder {
  readonly tradeNo: string
  readonly planId: number
  /** The billing period by its name in the API, such as "month_price". */
  readonly period: string
  /** In cents. */
  readonly amount: number
}
