/*
 * Turns ledger records into the texts, glyphs and tones of list rows, without rendering anything.
 * Each row function formats the figures and looks up the status in a table of text keys and tones,
 * which `labelOf` resolves in the current language. Values that the app doesn't know still give a
 * row, with a fallback label or a dash.
 */
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import type { AppLocalizations, PlainTextKey } from '../../texts/app-localizations.ts'
import type { AgentTone, TonedLabel } from '../badge.tsx'
import { agentCny, agentDate, agentDateTime, agentRate } from '../formats.ts'
import {
  firstOrder,
  type PlatformAgentCommission,
  type PlatformAgentInvitee,
  type PlatformAgentWithdrawal,
} from '../records/ledger.ts'
import { AgentGlyphs } from '../views/glyphs.ts'

/** The content of a record's list row. */
export interface AgentRow {
  readonly glyph: Glyph
  readonly glyphTone: AgentTone
  readonly title: string
  readonly subtitle: string
  readonly amount: TonedLabel
  readonly status: TonedLabel
  /**
   * Further lines about the record. Commissions have none, invitees have one, and withdrawals have
   * up to two.
   */
  readonly details: readonly string[]
}

/**
 * Builds the row of an ordinary commission first, then replaces the glyph, tone and subtitle if
 * the commission was taken back.
 */
export function commissionRow(
  commission: PlatformAgentCommission,
  texts: AppLocalizations,
): AgentRow {
  const { amount, status, createdAt, orderAmount, emailMasked } = commission
  const isFirst = firstOrder(commission)
  // The condition picks the text function, which is then called with the rate. A rule other than
  // that of a first order gets the level text.
  const rule = (isFirst ? texts.agentRuleFirst : texts.agentRuleLevel)(agentRate(commission.rate))
  const row: AgentRow = {
    glyph: isFirst ? AppGlyphs.sparkle : AppGlyphs.refresh,
    glyphTone: isFirst ? 'accent' : 'neutral',
    title: emailMasked,
    subtitle: texts.agentCommissionLine(rule, agentCny(orderAmount), agentDate(createdAt)),
    amount: { label: agentCny(amount, { signed: true }), tone: amount < 0n ? 'error' : 'neutral' },
    status: labelOf(commissionStatuses[status], texts),
    details: [],
  }
  // Either sign of a reversal is enough: an amount of -500 with the status `settled` is shown as
  // refunded, though its status label remains "Settled". An amount of zero is not a reversal by
  // itself.
  if (amount >= 0n && status !== 'reversed') return row
  const subtitle = texts.agentRuleReversal(agentDate(createdAt))
  return { ...row, glyph: AgentGlyphs.takenBack, glyphTone: 'error', subtitle }
}

export function inviteeRow(invitee: PlatformAgentInvitee, texts: AppLocalizations): AgentRow {
  const earned = agentCny(invitee.commissionTotal)
  // A source that isn't in the map, including a missing one, is described as the form.
  const source = texts[sources.get(invitee.source) ?? 'agentSourceForm']
  return {
    glyph: AppGlyphs.person,
    glyphTone: 'neutral',
    title: invitee.emailMasked,
    subtitle: texts.agentInviteeLine(agentDate(invitee.registeredAt), source),
    amount: { label: earned, tone: 'neutral' },
    status: labelOf(inviteeStatuses[invitee.status], texts),
    details: [texts.agentInviteePaidTotal(agentCny(invitee.paidTotal), earned)],
  }
}

export function withdrawalRow(
  withdrawal: PlatformAgentWithdrawal,
  texts: AppLocalizations,
): AgentRow {
  // The payout can be null or a text such as "NaN". `isFigure` rejects both, and the row shows a
  // dash instead of an amount in USDT.
  const { amount, createdAt, address, payoutUsdt, txid, rejectReason } = withdrawal
  // Resolved before the row is built because its tone also colours the glyph.
  const status = labelOf(withdrawalStatuses[withdrawal.status], texts)
  return {
    glyph: AgentGlyphs.wallet,
    glyphTone: status.tone,
    title: agentCny(amount),
    subtitle: texts.agentWithdrawalLine(agentDateTime(createdAt), shortAddress(address)),
    amount: { label: isFigure(payoutUsdt) ? `${payoutUsdt} USDT` : '—', tone: 'neutral' },
    status,
    details: [
      ...(txid ? [texts.agentWithdrawalTxid(txid)] : []),
      ...(rejectReason ? [texts.agentWithdrawalRejectReason(rejectReason)] : []),
    ],
  }
}

/** Whether the text is a number in any notation. "NaN" isn't. */
const isFigure = (text: string | null): boolean => /^\P{L}*\d\P{L}*$/u.test(text ?? '')

/**
 * Addresses of up to 12 characters stay whole. From 13 on, the first six and last four remain:
 * "T123456789abc" becomes "T12345…9abc".
 */
const shortAddress = (address: string): string =>
  address.length < 13 ? address : `${address.slice(0, 6)}…${address.slice(-4)}`

const labelOf = (
  [key, tone]: readonly [PlainTextKey, AgentTone],
  texts: AppLocalizations,
): TonedLabel => ({ label: texts[key], tone })

/**
 * This table and the two below need an entry for every status of their record, including the
 * fallback `unknown`, because the row functions destructure the entry without a check. `as const`
 * keeps the text keys literal, as `labelOf` requires.
 */
const commissionStatuses = {
  confirming: ['agentCommissionConfirming', 'warning'],
  settled: ['agentCommissionSettled', 'success'],
  reversed: ['agentCommissionReversed', 'neutral'],
  held: ['agentCommissionHeld', 'error'],
  unknown: ['unknown', 'neutral'],
} as const

const inviteeStatuses = {
  unpaid: ['agentInviteeUnpaid', 'neutral'],
  paid: ['agentInviteePaid', 'success'],
  confirming: ['agentInviteeConfirming', 'warning'],
  held: ['agentInviteeHeld', 'error'],
  unknown: ['unknown', 'neutral'],
} as const

const withdrawalStatuses = {
  pending: ['agentWithdrawalPending', 'warning'],
  approved: ['agentWithdrawalApproved', 'accent'],
  paid: ['agentWithdrawalPaid', 'success'],
  rejected: ['agentWithdrawalRejected', 'error'],
  unknown: ['unknown', 'neutral'],
} as const

/**
 * The source is free text from the API. Unlike a plain object, a map finds no inherited property
 * for a text such as "constructor".
 */
const sources = new Map<string, PlainTextKey>([
  ['agent_domain', 'agentSourceDomain'],
  ['link', 'agentSourceLink'],
])
