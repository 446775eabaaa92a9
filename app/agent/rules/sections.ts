/*
 * Turns the agent programme's current numbers into titled groups of sentences about joining,
 * commission rates, withdrawals and a closing notice. Rates and yuan amounts pass through the
 * shared formatters before the localized text functions build sentences around them. The rates
 * section can also carry a worked example, computed here from the same rules.
 */
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { agentCny, agentRate, isPlausibleRate } from '../formats.ts'
import type { PlatformAgentOverview } from '../records/overview.ts'
import type { PlatformAgentRules } from '../records/rules.ts'

export interface RuleSection {
  readonly title: string
  readonly lines: readonly string[]
  readonly example?: string
}

/** The texts that explain the agent programme, with the current numbers from the API. */
export function agentRuleSections(
  texts: AppLocalizations,
  { rules, eligibility }: PlatformAgentOverview,
): RuleSection[] {
  // The yuan amounts are in cents and need agentCny, so 10,000 reads as 100 yuan. The exchange
  // rate and the two USDT fees go into the texts as they come.
  const { minAmount, cnyPerUsdt, freeFeeAmount, feeUsdt, inactiveAddressFeeUsdt } = rules.withdraw
  return [
    { title: texts.agentRulesBecome, lines: [texts.agentRulesBecomeBody(eligibility.required)] },
    {
      title: texts.agentRulesRates,
      lines: [
        texts.agentRulesFirstOrder(agentRate(rules.firstOrderRate)),
        ...rules.levels.map(({ level, rate, minPaidInvitees }) =>
          minPaidInvitees > 0
            ? texts.agentRulesLevel(level, agentRate(rate), minPaidInvitees)
            : texts.agentRulesLevelBase(level, agentRate(rate)),
        ),
        texts.agentRulesRecurring,
        texts.agentRulesSettle(rules.confirmDays),
      ],
      example: example(texts, rules),
    },
    {
      title: texts.agentRulesWithdraw,
      lines: [
        texts.agentRulesWithdrawMethod(agentCny(minAmount)),
        texts.agentRulesWithdrawRate(cnyPerUsdt),
        texts.agentRulesWithdrawFee(agentCny(freeFeeAmount), feeUsdt, inactiveAddressFeeUsdt),
        texts.agentRulesWithdrawArrival,
      ],
    },
    { title: texts.agentRulesNotice, lines: [texts.agentRulesNoticeBody] },
  ]
}

function example(
  texts: AppLocalizations,
  { levels, firstOrderRate }: PlatformAgentRules,
): string | undefined {
  // Two sample orders in cents, 30 and 100 yuan. At a first-order rate of 30 %, the first earns
  // 3000 × 30,000,000 / 100,000,000 = 900 cents.
  const [first, renewal] = [3000n, 10_000n]
  // Without a level 3, the last level in the list serves. An empty list gives no rule, and so no
  // example.
  const rule = levels.find(({ level }) => level === 3) ?? levels.at(-1)
  // Has to come before the calls of commission, because BigInt throws for NaN and for infinite
  // numbers.
  if (!rule || !isPlausibleRate(firstOrderRate) || !isPlausibleRate(rule.rate)) return undefined
  return texts.agentRulesExample(
    agentCny(first),
    agentCny(commission(first, firstOrderRate)),
    agentCny(renewal),
    rule.level,
    agentCny(commission(renewal, rule.rate)),
  )
}

/** Rounds down to the cent. Computes with integers, since with floats, 4.1 % of 3000 is just below 123. */
const commission = (amount: bigint, percent: number): bigint =>
  (amount * BigInt(Math.round(percent * 1e6))) / 100_000_000n
