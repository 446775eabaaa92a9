import type { EventEmitter } from 'node:events'
import type { Account } from './accounts.ts'
import type { SentFields } from './programme.ts'

/** How programmes hear of each other. All listeners have run when `emit` returns. */
export type News = EventEmitter<{
  /** Somebody is about to get an account with these fields. A listener may still throw a `Refusal`, and changes nothing. */
  registering: [sent: SentFields]
  registered: [account: Account, sent: SentFields]
  /** Once for each order, when the account has what it bought. */
  orderPaid: [account: Account, order: PaidOrder]
  orderRefunded: [account: Account, order: PaidOrder]
  /** The account is to find this among its notices. */
  notice: [account: Account, notice: { title: string; text: string }]
}>

export interface PaidOrder {
  readonly tradeNo: string
  readonly planId: number
  /** As in "month_price". */
  readonly period: string
  /** In cents. */
  readonly amount: number
}
