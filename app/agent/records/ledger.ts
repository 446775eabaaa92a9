/*
 * Defines the records of an agent's commissions, invitees and withdrawals as the API sends them,
 * with snake-case keys. Each constant reads the JSON at run time, and the type of the same name is
 * derived from it, so a changed field changes both. Fields with `or` or `orNull` may be missing;
 * the others are required.
 */
import { seconds } from '../../common/date-time.ts'
import { bigint, number, string, type ValueOf } from '../../common/records/kind.ts'
import { nameOr, textOrNumber } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'

/**
 * A name outside the list is read as `unknown`, so a new status on the server doesn't make the
 * list unreadable. A name added here also needs an entry in the table of row labels.
 */
export const PlatformAgentCommissionStatus = nameOr('unknown', [
  'confirming',
  'settled',
  'reversed',
  'held',
])
export type PlatformAgentCommissionStatus = ValueOf<typeof PlatformAgentCommissionStatus>

/** An agent's commission for an order. It is negative for a refund. */
export const PlatformAgentCommission = record(
  {
    id: bigint,
    createdAt: seconds,
    emailMasked: string.or(''),
    orderAmount: bigint.or(0n),
    rule: string.or(''),
    rate: number.or(0),
    amount: bigint,
    status: PlatformAgentCommissionStatus,
    tradeNoTail: textOrNumber.orNull,
    settledAt: seconds.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformAgentCommission extends ValueOf<typeof PlatformAgentCommission> {}

/**
 * Any other rule, including the default for a missing one, counts as not being a first order.
 */
export const firstOrder = ({ rule }: PlatformAgentCommission): boolean => rule === 'agent_first'

export const PlatformAgentInviteeStatus = nameOr('unknown', [
  'unpaid',
  'paid',
  'confirming',
  'held',
])
export type PlatformAgentInviteeStatus = ValueOf<typeof PlatformAgentInviteeStatus>

/**
 * There is no `id`; the list tells invitees apart by `key`, which may arrive as text or number.
 */
export const PlatformAgentInvitee = record(
  {
    key: textOrNumber,
    emailMasked: string.or(''),
    registeredAt: seconds,
    source: string.or(''),
    status: PlatformAgentInviteeStatus,
    paidTotal: bigint.or(0n),
    commissionTotal: bigint.or(0n),
    firstPaidAt: seconds.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformAgentInvitee extends ValueOf<typeof PlatformAgentInvitee> {}

export const PlatformAgentWithdrawalStatus = nameOr('unknown', [
  'pending',
  'approved',
  'paid',
  'rejected',
])
export type PlatformAgentWithdrawalStatus = ValueOf<typeof PlatformAgentWithdrawalStatus>

/**
 * Figures in USDT stay text and aren't checked to be numbers, so a display has to expect a text
 * such as "NaN".
 */
export const PlatformAgentWithdrawal = record(
  {
    id: bigint,
    createdAt: seconds,
    amount: bigint,
    address: textOrNumber,
    status: PlatformAgentWithdrawalStatus,
    payoutUsdt: textOrNumber.orNull,
    txid: textOrNumber.orNull,
    rejectReason: string.orNull,
    cnyPerUsdt: textOrNumber.orNull,
    feeUsdt: textOrNumber.orNull,
    inactiveAddressFeeUsdt: textOrNumber.orNull,
    paidAt: seconds.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformAgentWithdrawal extends ValueOf<typeof PlatformAgentWithdrawal> {}
