/*
 * Lists what the person earns for each period that a friend can buy, and below it the friend's own
 * gift. The card takes both from the overview and leaves out either part if there is nothing to
 * show. The best rule is chosen once for the whole card, and each tier is only told whether it is
 * the one.
 */
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { planPeriodInviteLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { inviteDuration } from '../duration.ts'
import { InviteDurationText } from '../pieces.tsx'
import { type PlatformInviteOverview, type PlatformInviteRule, topRule } from '../records.ts'
import { InviteTag } from '../tag.tsx'
import { TitledCard } from './cards.tsx'
import './rewards-card.css'

/** The rewards for the person, by the period that the friend buys, and the friend's gift. */
export function RewardsCard({
  overview,
  onRules,
}: {
  overview: PlatformInviteOverview
  onRules: () => void
}) {
  const texts = useAppLocalizations()
  const { rules, inviteeBonusDays } = overview
  // A single rule gets no mark, since there is nothing to compare it with. The tiers are compared
  // with this by identity, so `topRule` has to return an element of `rules` and not a copy. Two
  // rules with equal days thus can't both be marked.
  const best = rules.length > 1 ? topRule(overview) : undefined
  return (
    <TitledCard
      title={texts.inviteRewardsTitle}
      action={{ label: texts.inviteRulesDetail, onPressed: onRules }}
    >
      {rules.length > 0 && (
        <ul className="invite-tiers" role="list">
          {rules.map((rule, index) => (
            <RewardTier key={index} rule={rule} isBest={rule === best} />
          ))}
        </ul>
      )}
      {inviteeBonusDays > 0 && (
        <div className="invitee-gift raised">
          <GlyphIcon glyph={AppGlyphs.gift} color="var(--success)" />
          <p>
            <strong>{texts.inviteInviteeGiftLabel}</strong>
            {texts.inviteInviteeGift(inviteDuration(texts, inviteeBonusDays))}
          </p>
        </div>
      )}
    </TitledCard>
  )
}

/**
 * Shows one period and its reward. The flag sets both the tag and the `data-best` attribute, so
 * text and styling can't disagree.
 */
function RewardTier({ rule, isBest }: { rule: PlatformInviteRule; isBest: boolean }) {
  const texts = useAppLocalizations()
  return (
    <li className="raised" data-best={isBest}>
      {isBest && <InviteTag inverted label={texts.inviteTopTier} />}
      <p className="caption">{texts.inviteFriendBuys(planPeriodInviteLabel(rule.period, texts))}</p>
      <InviteDurationText days={rule.days} />
      <p className="caption">{texts.inviteYouGet}</p>
    </li>
  )
}
