/*
 * Chooses the content of the agent centre by the status in the overview. People without an
 * application see their progress or the way to apply, active agents see their cards, and the other
 * statuses get a status card with a support button. The parts below the main component serve those
 * branches and open further pages through the navigator.
 */
import type { ReactNode } from 'react'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AgentApplyPage } from '../apply/page.tsx'
import { agentCny, agentDateTime } from '../formats.ts'
import { AgentCommissionsPage, AgentInviteesPage, AgentWithdrawalsPage } from '../ledger/pages.tsx'
import { hasLedger, type PlatformAgentOverview, stage } from '../records/overview.ts'
import { agentHostOf } from '../records/slug.ts'
import { AgentRulesPage } from '../rules/page.tsx'
import { AgentCard, AgentStatusCard, EligibleCard } from '../views/cards.tsx'
import { AgentGlyphs } from '../views/glyphs.ts'
import { AgentPageBody, AgentSupportButton } from '../views/page.tsx'
import { BalanceCard, DomainCard, LevelCard } from './active-cards.tsx'
import { EligibilityCard, InviteLinkCard, RatesCard } from './prospect-cards.tsx'
import './stage-view.css'

interface OverviewProps {
  overview: PlatformAgentOverview
}

/** The content of the agent centre, which depends on the person's status. */
export function AgentStageView({ overview }: OverviewProps) {
  const texts = useAppLocalizations()
  const { status, eligibility, rules, inviteUrl, level, domain } = overview
  // The status `none` covers two stages, which `stage` separates. An eligible person gets the
  // apply button and the matching card; anyone else sees the progress card. Rates and a present
  // invitation link appear for both.
  if (status === 'none') {
    const mayApply = stage(overview) === 'eligible'
    return (
      <AgentPageBody footer={mayApply && <ApplyButton label={texts.agentApplyTitle} />}>
        {mayApply ? (
          <EligibleCard eligibility={eligibility} />
        ) : (
          <EligibilityCard eligibility={eligibility} rules={rules} />
        )}
        <RatesCard rules={rules} />
        {inviteUrl && <InviteLinkCard url={inviteUrl} />}
      </AgentPageBody>
    )
  }
  // Level and domain may be missing for an active agent, and their cards are then left out. The
  // balance card always appears, as it copes with a missing balance itself.
  if (status === 'active') {
    return (
      <AgentPageBody>
        <BalanceCard overview={overview} />
        {level && <LevelCard level={level} rules={rules} />}
        {domain && <DomainCard domain={domain} inviteUrl={inviteUrl} />}
        <LedgerEntries withRules />
      </AgentPageBody>
    )
  }
  // Four or more checks aren't needed here: with `none` and `active` handled above, ruling out
  // `pending` and `rejected` narrows the type to the keys of `inactiveStatuses`.
  return (
    <AgentPageBody footer={<AgentSupportButton />}>
      {status === 'pending' || status === 'rejected' ? (
        <ApplicationCard overview={overview} />
      ) : (
        <InactiveAgent overview={overview} status={status} />
      )}
    </AgentPageBody>
  )
}

/**
 * Opens the apply page without `isChange`, so as an application. The slug is passed only when
 * applying again after a rejection, to carry over the earlier choice.
 */
function ApplyButton({ label, slug }: { label: string; slug?: string }) {
  const navigator = useNavigator()
  const open = () => void navigator.push(() => <AgentApplyPage slug={slug} />)
  return <SimpleActionButton primary label={label} onPressed={open} />
}

function ApplicationCard({ overview: { status, application, eligibility } }: OverviewProps) {
  const texts = useAppLocalizations()
  // A missing or blank review note is replaced by the general "unknown" text, since `trim` turns a
  // note of spaces into an empty string, which `||` skips. Applying again is offered only while
  // the person is still eligible.
  if (status === 'rejected') {
    return (
      <AgentStatusCard
        glyph={AppGlyphs.alert}
        tone="error"
        title={texts.agentRejectedTitle}
        lines={[texts.agentRejectedReason(application?.reviewNote?.trim() || texts.unknown)]}
        action={
          eligibility.eligible && (
            <ApplyButton label={texts.agentReapply} slug={application?.slug} />
          )
        }
      />
    )
  }
  // Each part may be absent. Without a submission time the line holds just the host, and without
  // an application only the hint remains.
  const since = application?.submittedAt
  const submitted = since ? `${texts.agentSubmittedAt(agentDateTime(since))} · ` : ''
  return (
    <AgentStatusCard
      glyph={AppGlyphs.clock}
      tone="accent"
      title={texts.agentPendingTitle}
      lines={[
        ...(application ? [submitted + agentHostOf(application.slug)] : []),
        texts.agentPendingHint,
      ]}
    />
  )
}

/**
 * Holds text keys instead of texts, because this table is built once, before any language is
 * known. Its keys also define which statuses `InactiveAgent` accepts, so a new inactive status
 * starts with an entry here.
 */
const inactiveStatuses = {
  suspended: {
    glyph: AgentGlyphs.paused,
    tone: 'warning',
    title: 'agentSuspendedTitle',
    hint: 'agentSuspendedHint',
  },
  frozen: {
    glyph: AppGlyphs.lock,
    tone: 'error',
    title: 'agentFrozenTitle',
    hint: 'agentFrozenHint',
  },
  revoked: {
    glyph: AppGlyphs.notice,
    tone: 'neutral',
    title: 'agentRevokedTitle',
    hint: 'agentRevokedHint',
  },
} as const

/**
 * Shows the balance only when there is one, without a button to withdraw, and the ledger rows only
 * when `hasLedger` allows them.
 */
function InactiveAgent({
  overview,
  status,
}: OverviewProps & { status: keyof typeof inactiveStatuses }) {
  const texts = useAppLocalizations()
  // Splits off the two text keys, so that `looks` keeps exactly the glyph and tone, which go to
  // the card as they are.
  const { title, hint, ...looks } = inactiveStatuses[status]
  return (
    <>
      <AgentStatusCard {...looks} title={texts[title]} lines={[texts[hint]]} />
      {overview.balance && (
        <AgentCard spacing={4}>
          <h2 className="caption">{texts.agentAvailableBalance}</h2>
          <p className="agent-amount">{agentCny(overview.balance.available)}</p>
        </AgentCard>
      )}
      {hasLedger(overview) && <LedgerEntries />}
    </>
  )
}

/**
 * The default makes the prop an optional boolean. Only the view for active agents sets it, which
 * adds the rules as a last row.
 */
function LedgerEntries({ withRules = false }) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  // A plain function that returns a row, not a component. The page element is created with the
  // row, but its component doesn't run until a tap pushes it.
  const entry = (glyph: Glyph, title: string, page: ReactNode) => (
    <ListItem.next leading={glyph} title={title} onTap={() => void navigator.push(() => page)} />
  )
  return (
    <SimpleSection>
      {entry(AppGlyphs.clock, texts.agentCommissions, <AgentCommissionsPage />)}
      {entry(AgentGlyphs.member, texts.agentInvitees, <AgentInviteesPage />)}
      {entry(AgentGlyphs.wallet, texts.agentWithdrawals, <AgentWithdrawalsPage />)}
      {withRules && entry(AppGlyphs.text, texts.agentRules, <AgentRulesPage />)}
    </SimpleSection>
  )
}
