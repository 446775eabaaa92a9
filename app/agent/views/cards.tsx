/*
 * Provides the building blocks of the agents' pages: cards, tinted wells inside them, and small
 * displays for rates, figures and progress. The larger components are composed of the smaller
 * ones, and the tone travels down as a data-tone attribute for the stylesheet to colour. Nothing
 * here keeps state or loads data; what is shown comes from the props and the localized texts.
 */
import type { ReactNode } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { LinearProgressIndicator } from '../../../kit/indicators/linear-progress-indicator.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AgentBadge, type AgentTone, type TonedLabel } from '../badge.tsx'
import { agentLevel, agentRate } from '../formats.ts'
import type { PlatformAgentEligibility } from '../records/overview.ts'
import type { PlatformAgentRules } from '../records/rules.ts'
import './cards.css'

/** A card with its children in a column. `spacing` is the gap in pixels. */
export function AgentCard({ spacing, children }: { spacing: number; children: ReactNode }) {
  return (
    <Card passive className="agent-card" radius={28} style={{ gap: spacing }}>
      {children}
    </Card>
  )
}

/** A highlighted area on a card. */
export function AgentWell({ className, children }: { className: string; children: ReactNode }) {
  return <div className={`agent-well ${className}`}>{children}</div>
}

export function AgentGlyphWell({ glyph, tone }: { glyph: Glyph; tone: AgentTone }) {
  return (
    <div className="agent-well glyph-well" data-tone={tone}>
      <GlyphIcon glyph={glyph} size={18} />
    </div>
  )
}

/**
 * The props are passed on whole, so the label and the value reach the indicator unchanged; just
 * the height is fixed here.
 */
export function AgentProgress(props: { label: string; value: number }) {
  return <LinearProgressIndicator {...props} height={8} />
}

export function AgentMiniStat({ label, value }: { label: string; value: string }) {
  return (
    <AgentWell className="mini-stat">
      <p className="caption">{label}</p>
      <strong>{value}</strong>
    </AgentWell>
  )
}

export function AgentRateCell({ rate, label, tone }: TonedLabel & { rate: number }) {
  // The length of the finished text sets the font size below. Five characters allow 150 / 5 =
  // 30cqi, ten allow 15cqi, so a long rate shrinks with its container instead of overflowing, and
  // a short one stops growing at 0.9375rem.
  const text = agentRate(rate)
  return (
    <li className="agent-well rate-cell" data-tone={tone}>
      <strong style={{ fontSize: `min(0.9375rem, ${150 / text.length}cqi)` }}>{text}</strong>
      {label}
    </li>
  )
}

/**
 * Puts the first-order rate in front of the levels, which keep the order of the rules. With no
 * levels, the list still has that first cell.
 */
export function AgentRateTable({ rules }: { rules: PlatformAgentRules }) {
  const texts = useAppLocalizations()
  // The index serves as the key, so two entries with the same level number don't clash. The cells
  // hold no state that could end up in the wrong place if the list changed.
  return (
    <ol className="equals rate-cells">
      <AgentRateCell rate={rules.firstOrderRate} label={texts.agentFirstOrder} tone="accent" />
      {rules.levels.map(({ level, rate }, index) => (
        <AgentRateCell key={index} rate={rate} label={agentLevel(level)} tone="neutral" />
      ))}
    </ol>
  )
}

interface AgentStatusCardProps {
  glyph: Glyph
  tone: AgentTone
  title: string
  /**
   * Each line is also its React key, so the lines of one card have to differ from each other.
   */
  lines: readonly string[]
  /**
   * Rendered below the lines in the same column, usually nothing or a button.
   */
  action?: ReactNode
}

/** A card with the status of an application or an agent. */
export function AgentStatusCard({ glyph, tone, title, lines, action }: AgentStatusCardProps) {
  return (
    <Card passive className="agent-card status" radius={28}>
      <AgentGlyphWell glyph={glyph} tone={tone} />
      <div>
        <h2>{title}</h2>
        {lines.map((line) => (
          <p key={line} className="caption">
            {line}
          </p>
        ))}
        {action}
      </div>
    </Card>
  )
}

/**
 * Shows the paid invitees beside the required number, for example 3 of 3. It doesn't compare them
 * itself: the caller decides when a person counts as eligible.
 */
export function EligibleCard({ eligibility }: { eligibility: PlatformAgentEligibility }) {
  const texts = useAppLocalizations()
  return (
    <AgentCard spacing={12}>
      <div className="spread">
        <div>
          <h2>{texts.agentEligibleTitle}</h2>
          <p className="caption">
            {texts.agentPaidInviteesCount(eligibility.paidInvitees, eligibility.required)}
          </p>
        </div>
        <AgentBadge label={texts.agentEligibleBadge} tone="success" />
      </div>
    </AgentCard>
  )
}
