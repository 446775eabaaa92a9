/*
 * Draws the three cards of an active agent: the balance with the way to withdraw, the progress
 * through the levels, and the subdomain with its links. Each card works from the overview data in
 * its props and keeps no state of its own. Actions push a page, open a sheet or copy a link. Small
 * helpers at the end decide the domain's badge and whether a change of subdomain may be offered.
 */
import { TextButton } from '../../../kit/controls/button.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { showSheet } from '../../../kit/sheets/show-sheet.tsx'
import { isPlausible } from '../../common/date-time.ts'
import { formatCount } from '../../common/text.ts'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { isOver } from '../../platform/service-clock.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AgentApplyPage } from '../apply/page.tsx'
import { AgentBadge, agentStatusBadge, type TonedLabel } from '../badge.tsx'
import { agentCny, agentDate, agentLevel, agentRate } from '../formats.ts'
import {
  emptyBalance,
  host,
  ownRate,
  type PlatformAgentDomain,
  type PlatformAgentLevel,
  type PlatformAgentOverview,
  progress,
} from '../records/overview.ts'
import type { PlatformAgentRules } from '../records/rules.ts'
import { agentHostOf } from '../records/slug.ts'
import { AgentCard, AgentMiniStat, AgentProgress, AgentRateCell } from '../views/cards.tsx'
import { AgentGlyphs } from '../views/glyphs.ts'
import { AgentLinkActions, AgentLinkBox, useAgentSharing } from '../views/links.tsx'
import { AgentWithdrawPage } from '../withdraw/page.tsx'
import { AgentQrSheet } from './qr-sheet.tsx'

// The cards for an active agent.

export function BalanceCard({ overview }: { overview: PlatformAgentOverview }) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  // `emptyBalance` stands in for a missing balance, so the card keeps its layout and the amounts
  // below need no null checks.
  const { available, pendingConfirm, month, withdrawing } = overview.balance ?? emptyBalance
  const { minAmount } = overview.rules.withdraw
  // The null check keeps the button off for a missing balance, whatever the minimum is. Amounts
  // are `bigint` cents and the limit is inclusive: with a minimum of 10000n, 10000n can be
  // withdrawn and 9999n can't. When this is false, the button has no handler and the minimum is
  // shown below it.
  const canWithdraw = overview.balance !== null && available >= minAmount
  return (
    <AgentCard spacing={10}>
      <div className="spread">
        <h2 className="caption">{texts.agentAvailableBalance}</h2>
        <AgentBadge {...agentStatusBadge(texts, overview)} />
      </div>
      <p className="agent-amount">{agentCny(available)}</p>
      <div className="equals">
        <AgentMiniStat label={texts.agentPendingConfirm} value={agentCny(pendingConfirm)} />
        <AgentMiniStat label={texts.agentMonthCommission} value={agentCny(month)} />
      </div>
      {withdrawing > 0n && (
        <p className="caption">{texts.agentWithdrawingAmount(agentCny(withdrawing))}</p>
      )}
      <SimpleActionButton
        primary
        label={texts.agentWithdraw}
        onPressed={canWithdraw ? () => void navigator.push(() => <AgentWithdrawPage />) : undefined}
      />
      {!canWithdraw && (
        <p className="caption centred">{texts.agentWithdrawMinimum(agentCny(minAmount))}</p>
      )}
    </AgentCard>
  )
}

/**
 * Compares the agent's own level with the levels in the rules. The heading, the row of rates and
 * the closing line all depend on whether a next level exists.
 */
export function LevelCard({
  level,
  rules,
}: {
  level: PlatformAgentLevel
  rules: PlatformAgentRules
}) {
  const texts = useAppLocalizations()
  // `remaining` wins over the local calculation even when it is 0. If it is null or undefined, the
  // difference is used: 12 paid invitees and a minimum of 30 leave 18. `Math.max` turns a negative
  // difference into 0.
  const { paidInvitees, nextLevel, nextLevelMin, remaining } = level
  const firstRate = agentRate(rules.firstOrderRate)
  // One missing value is enough to count as the top level. The test also narrows both types, so
  // the other branches can use `nextLevel` and `nextLevelMin` as present.
  const isTop = nextLevel === null || nextLevelMin === null
  return (
    <AgentCard spacing={10}>
      <div className="spread">
        <h2>{texts.agentLevelProgress}</h2>
        <p className="caption">
          {isTop
            ? texts.agentPeople(paidInvitees)
            : `${formatCount(paidInvitees)} / ${texts.agentPeople(nextLevelMin)}`}
        </p>
      </div>
      <AgentProgress label={texts.agentLevelProgress} value={progress(level)} />
      <ol className="equals rate-cells">
        {rules.levels.map((rule, index) => {
          // The own level shows the agent's own rate, which can differ from the one in the rules.
          // For an agent at level 2, level 1 gets the success tone, level 2 the accent and level 3
          // stays neutral.
          const isOwn = rule.level === level.level
          return (
            <AgentRateCell
              key={index}
              label={agentLevel(rule.level)}
              rate={isOwn ? ownRate(level) : rule.rate}
              tone={isOwn ? 'accent' : rule.level < level.level ? 'success' : 'neutral'}
            />
          )
        })}
      </ol>
      <p className="caption">
        {isTop
          ? texts.agentLevelMaxed(firstRate)
          : texts.agentLevelNext(
              remaining ?? Math.max(nextLevelMin - paidInvitees, 0),
              nextLevel,
              firstRate,
            )}
      </p>
    </AgentCard>
  )
}

/**
 * Offers the subdomain's link and, when `inviteUrl` is there, a second link to copy as a backup.
 */
export function DomainCard({
  domain,
  inviteUrl,
}: {
  domain: PlatformAgentDomain
  inviteUrl: string | null
}) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  const { copyAgentText } = useAgentSharing()
  // Serves as both text and switch: a reason is shown as a caption and removes the change button,
  // while null does the reverse.
  const obstacle = whyNoChange(domain, texts)
  const showQr = () =>
    void showSheet(navigator, () => <AgentQrSheet url={domain.url} host={host(domain)} />)
  // Passes the current slug along and sets `isChange`, which makes the apply page leave out the
  // contact and channel fields.
  const change = () => void navigator.push(() => <AgentApplyPage isChange slug={domain.slug} />)
  return (
    <AgentCard spacing={10}>
      <div className="spread">
        <h2>{texts.agentDomainTitle}</h2>
        <AgentBadge {...domainBadge(domain, texts)} />
      </div>
      <AgentLinkBox text={host(domain)} glyph={AgentGlyphs.name} />
      <AgentLinkActions text={domain.url} onQr={showQr} />
      {obstacle && <p className="caption">{obstacle}</p>}
      {inviteUrl && (
        <div className="spread">
          <p className="caption backup-link two-lines">{texts.agentBackupLink(inviteUrl)}</p>
          <TextButton
            aria-description={texts.agentBackupLink(inviteUrl)}
            onClick={() => copyAgentText(inviteUrl)}
          >
            {texts.copy}
          </TextButton>
        </div>
      )}
      {!obstacle && <TextButton onClick={change}>{texts.agentDomainChange}</TextButton>}
    </AgentCard>
  )
}

/**
 * Names two statuses and treats the remainder as provisioning, so a status added to the type would
 * show up as provisioning until it gets its own line.
 */
function domainBadge({ status }: PlatformAgentDomain, texts: AppLocalizations): TonedLabel {
  if (status === 'active') return { label: texts.agentDomainActive, tone: 'success' }
  if (status === 'suspended') return { label: texts.agentDomainSuspended, tone: 'warning' }
  return { label: texts.agentDomainProvisioning, tone: 'accent' }
}

/**
 * Returns the reason why the subdomain can't be changed at present, or null if a change may be
 * offered.
 */
function whyNoChange(
  { pendingChange, changeAvailableAt }: PlatformAgentDomain,
  texts: AppLocalizations,
): string | null {
  // Goes before the date, so a pending request is named even when a waiting period also applies.
  if (pendingChange) return texts.agentDomainChangePending(agentHostOf(pendingChange.slug))
  // A missing, implausible or past date sets no limit. Only a plausible date that isn't over yet
  // reaches the text below, so `agentDate` gets no nonsense value here.
  if (!changeAvailableAt || !isPlausible(changeAvailableAt) || isOver(changeAvailableAt))
    return null
  return texts.agentDomainChangeAvailable(agentDate(changeAvailableAt))
}
