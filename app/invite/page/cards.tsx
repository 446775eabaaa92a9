/*
 * Builds the cards of the invite page from an overview that the page has already loaded. The cards
 * hold no state and load nothing: links to other pages are callbacks from the page, and only the
 * code card acts by itself, by copying through the container. `TitledCard` gives them a common
 * frame, which the rewards card uses as well.
 */
import type { ReactNode } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { Card } from '../../../kit/controls/card.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { SelectableText } from '../../../kit/input/selectable-text.tsx'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { WavingPebbo } from '../../elements/mascot/pebbo.tsx'
import { useContainer } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { inviteDuration } from '../duration.ts'
import { copyInviteText, InviteDurationText, InviteFigures, InviteNumberMark } from '../pieces.tsx'
import type { PlatformInviteOverview, PlatformInviteStats } from '../records.ts'
import { InviteTag } from '../tag.tsx'

/**
 * Plain introduction that needs no overview. Its content depends on the language alone.
 */
export function InviteHero() {
  const texts = useAppLocalizations()
  return (
    <div className="hero">
      <InviteTag label={texts.inviteHeroBadge} />
      <h2>{texts.inviteHeroTitle}</h2>
      <p className="muted">{texts.inviteHeroSubtitle}</p>
      <WavingPebbo />
    </div>
  )
}

/**
 * Offers the code and the link separately, so one can still be copied if the other is empty.
 */
export function CodeCard({ overview: { code, link } }: { overview: PlatformInviteOverview }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  // Returns a handler only for a text that isn't empty. An undefined handler disables the action
  // button, so an empty code can't overwrite the clipboard.
  const copy = (text: string) => (text ? () => void copyInviteText(container, text) : undefined)
  return (
    <TitledCard title={texts.inviteMyCode}>
      <div className="code raised">
        <strong className="one-line">
          <SelectableText>{code}</SelectableText>
        </strong>
        <SimpleActionButton primary label={texts.copy} glyph={Glyphs.copy} onPressed={copy(code)} />
      </div>
      <div className="link">
        <GlyphIcon glyph={AppGlyphs.link} size={16} color="currentcolor" />
        <p className="caption one-line">{link}</p>
        <TextButton disabled={!link} onClick={copy(link)}>
          {texts.inviteCopyLink}
        </TextButton>
      </div>
    </TitledCard>
  )
}

/**
 * Shows the totals of the overview. The granted time is an element within an array, which is why
 * it carries a key, while the two counts are plain numbers.
 */
export function StatsCard({
  stats,
  onRecords,
}: {
  stats: PlatformInviteStats
  onRecords: () => void
}) {
  const texts = useAppLocalizations()
  // Pending days are kept apart from the granted ones and get a note of their own, which is left
  // out at 0 so that the card doesn't announce a wait for nothing.
  const { invited, paid, grantedDays, pendingDays } = stats
  return (
    <TitledCard
      title={texts.inviteMyStats}
      action={{ label: texts.inviteRecords, onPressed: onRecords }}
    >
      <InviteFigures
        figures={[
          [texts.inviteStatInvited, invited],
          [texts.inviteStatPaid, paid],
          [texts.inviteStatGranted, <InviteDurationText key="days" days={grantedDays} />],
        ]}
      />
      {pendingDays > 0 && (
        <p className="caption pending">
          {texts.invitePendingNote(inviteDuration(texts, pendingDays))}
        </p>
      )}
    </TitledCard>
  )
}

export function StepsCard() {
  const texts = useAppLocalizations()
  // Pairs of title and explanation, in the order in which they happen. The position gives the
  // number, so index 0 is marked 1, and moving a pair renumbers the steps. The title is also the
  // key, so two steps must not share one.
  const steps = [
    [texts.inviteStep1Title, texts.inviteStep1Body],
    [texts.inviteStep2Title, texts.inviteStep2Body],
    [texts.inviteStep3Title, texts.inviteStep3Body],
  ]
  return (
    <TitledCard title={texts.inviteStepsTitle}>
      <ol className="steps" role="list">
        {steps.map(([title, line], index) => (
          <li key={title}>
            <InviteNumberMark number={index + 1} diameter={28} />
            <div>
              <strong>{title}</strong>
              <p className="caption">{line}</p>
            </div>
          </li>
        ))}
      </ol>
    </TitledCard>
  )
}

/**
 * The frame's contract: a title and content are required, a link is not. The cards for the code
 * and the steps go without one.
 */
interface TitledCardProps {
  title: string
  /** A link to a page with more details. */
  action?: { label: string; onPressed: () => void }
  children: ReactNode
}

/**
 * Puts the title and the optional link in one heading row above the content. The chevron belongs
 * to the link, so a card without an action shows neither.
 */
export function TitledCard({ title, action, children }: TitledCardProps) {
  return (
    <Card passive radius={24}>
      <div className="heading">
        <h2>{title}</h2>
        {action && (
          <TextButton onClick={action.onPressed}>
            {action.label}
            <GlyphIcon glyph={Glyphs.chevron} size={14} />
          </TextButton>
        )}
      </div>
      {children}
    </Card>
  )
}
