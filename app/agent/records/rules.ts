import {
  bigint,
  integer,
  listOf,
  number,
  UnreadableError,
  type ValueOf,
} from '../../common/records/kind.ts'
import { textOrNumber } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { PlatformAgentDecimal } from './decimal.ts'

// In all of the agents' records, amounts are cents of a yuan and rates are percent.

/** A valid decimal number that stays a string, so that it is shown as the API sent it. */
const decimalText = ({ above0 = false } = {}) =>
  textOrNumber.through(
    (text) => {
      const { units } = PlatformAgentDecimal.parse(text)
      if (above0 && units < 1n) throw new UnreadableError('an exchange rate')
      return text
    },
    (text) => text,
  )

export const PlatformAgentWithdrawRule = record(
  {
    minAmount: bigint,
    cnyPerUsdt: decimalText({ above0: true }),
    /** The lowest amount without a fee. */
    freeFeeAmount: bigint,
    feeUsdt: decimalText(),
    /** The extra fee for an address that has never held USDT. */
    inactiveAddressFeeUsdt: decimalText(),
  },
  { keys: snakeCase },
)
export interface PlatformAgentWithdrawRule extends ValueOf<typeof PlatformAgentWithdrawRule> {}

export const PlatformAgentLevelRule = record(
  { level: integer, minPaidInvitees: integer, rate: number },
  { keys: snakeCase },
)
export interface PlatformAgentLevelRule extends ValueOf<typeof PlatformAgentLevelRule> {}

/** The rates of the commission, and the terms of withdrawals. */
export const PlatformAgentRules = record(
  {
    firstOrderRate: number,
    /** The number of days until an order is confirmed. */
    confirmDays: integer,
    /** The levels in ascending order. */
    levels: listOf(PlatformAgentLevelRule).through<readonly PlatformAgentLevelRule[]>(
      (levels) => levels.toSorted((a, b) => a.level - b.level),
      (levels) => levels,
    ),
    withdraw: PlatformAgentWithdrawRule,
  },
  { keys: snakeCase },
)
export interface PlatformAgentRules extends ValueOf<typeof PlatformAgentRules> {}
