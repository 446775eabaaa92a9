/*
 * Draws the cards for someone without an application: progress towards eligibility, the rates they
 * could earn and the link for inviting others. They only format what they are given; the stage
 * view decides which of them appear.
 */
import { formatCount } from '../../common/text.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { missing, type PlatformAgentEligibility, progress } from '../records/overview.ts'
import type { PlatformAgentRules } from '../records/rules.ts'
import { AgentCard, AgentProgress, AgentRateTable } from '../views/cards.tsx'
import { AgentLinkActions, AgentLinkBox } from '../views/links.tsx'

// The cards for a person who hasn't applied yet.

export function EligibilityCard({
  eligibility,
  rules,
}: {
  eligibility: PlatformAgentEligibility
  rules: PlatformAgentRules
}) {
  // The counts, the bar and the hint all derive from the same `eligibility`, so they can't
  // disagree. With 3 of 10 the heading reads "3 / 10", and `missing` supplies the number for the
  // hint, next to the confirmation days from the rules.
  const texts = useAppLocalizations()
  return (
    <AgentCard spacing={12}>
      <h2 className="caption">{texts.agentPaidInvitees}</h2>
      <p className="friends">
        <strong>{formatCount(eligibility.paidInvitees)}</strong> /{' '}
        {formatCount(eligibility.required)}
      </p>
      <AgentProgress label={texts.agentPaidInvitees} value={progress(eligibility)} />
      <p className="caption">
        {texts.agentEligibilityHint(missing(eligibility), rules.confirmDays)}
      </p>
    </AgentCard>
  )
}

export function RatesCard({ rules }: { rules: PlatformAgentRules }) {
  // Takes the whole rules object because the table, not this card, picks the rates from it.
  const texts = useAppLocalizations()
  return (
    <AgentCard spacing={12}>
      <h2>{texts.agentRates}</h2>
      <AgentRateTable rules={rules} />
      <p className="caption">{texts.agentRatesHint}</p>
    </AgentCard>
  )
}

export function InviteLinkCard({ url }: { url: string }) {
  // Passes no `onQr` to the link actions, unlike the card for an agent's own domain. The hook is
  // called inside the markup, which is fine as long as it runs unconditionally on each render.
  return (
    <AgentCard spacing={10}>
      <h2>{useAppLocalizations().agentInviteLink}</h2>
      <AgentLinkBox text={url} glyph={AppGlyphs.link} />
      <AgentLinkActions text={url} />
    </AgentCard>
  )
}
