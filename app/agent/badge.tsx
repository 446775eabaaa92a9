/*
 * Turns a person's status in the agent programme into a short label with a tone, and draws labels
 * of this kind as badges. The tone travels as plain data until `AgentBadge` writes it to
 * `data-tone`, where the style sheet picks it up.
 */
import { formatCount } from '../common/text.ts'
import { SimpleStatusBadge } from '../elements/status-badge.tsx'
import type { AppLocalizations } from '../texts/app-localizations.ts'
import { agentLevel, agentRate } from './formats.ts'
import { ownRate, type PlatformAgentOverview, stage } from './records/overview.ts'
import './badge.css'

/** A colour by its meaning. In an element with the attribute `data-tone`, CSS has that colour as `--tone`. */
export type AgentTone = 'neutral' | 'accent' | 'success' | 'warning' | 'error'

/**
 * Keeps wording and meaning together without any markup, so a function can choose both and leave
 * the drawing to a component.
 */
export interface TonedLabel {
  readonly label: string
  readonly tone: AgentTone
}

/**
 * Only the success tone counts as positive for the inner badge. The other tones differ through the
 * attribute on the wrapper.
 */
export function AgentBadge({ label, tone }: TonedLabel) {
  return (
    <span className="agent-badge in-words" data-tone={tone}>
      <SimpleStatusBadge positive={tone === 'success'}>{label}</SimpleStatusBadge>
    </span>
  )
}

/** A short label for the person's status in the agent programme. */
export function agentStatusBadge(
  texts: AppLocalizations,
  overview: PlatformAgentOverview,
): TonedLabel {
  const { eligibility, level } = overview
  // With 3 paid invitees of 10 required this reads "3 / 10". The ineligible and eligible stages
  // share it and differ in tone alone.
  const friends = `${formatCount(eligibility.paidInvitees)} / ${formatCount(eligibility.required)}`
  // Level 2 with a rate of 12.5 gives "L2 · 12.5%". An active agent without level data gets the
  // general text instead.
  const rank = level
    ? `${agentLevel(level.level)} · ${agentRate(ownRate(level))}`
    : texts.agentStatusActive
  // Keyed by the result of `stage`, so a new stage needs an entry here.
  const badges = {
    ineligible: { label: friends, tone: 'accent' },
    eligible: { label: friends, tone: 'success' },
    pending: { label: texts.agentStatusPending, tone: 'accent' },
    rejected: { label: texts.agentStatusRejected, tone: 'error' },
    suspended: { label: texts.agentStatusSuspended, tone: 'warning' },
    frozen: { label: texts.agentStatusFrozen, tone: 'error' },
    revoked: { label: texts.agentStatusRevoked, tone: 'neutral' },
    active: { label: rank, tone: 'accent' },
  } as const
  return badges[stage(overview)]
}
