/*
 * Lays out the detailed card from top to bottom: plan name and badge, traffic, reset or expiry,
 * error, and last update with the next step. The account is passed in, and the parts below take
 * what they need from it. `TrafficBar` and `AccountFailure` may render nothing, so the card gets
 * shorter without any check here.
 */
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Divider } from '../../../kit/lists/divider.tsx'
import {
  accountName,
  expiry,
  freeDaily,
  type SimpleAccount,
} from '../../account/plan/presentation.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { simpleUpdateTime } from '../../elements/update-time.ts'
import { PlatformMembershipAction } from '../../store/membership-action.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AccountBadge, AccountFailure } from './account-status.tsx'
import { PlatformResetCountdown } from './reset-countdown.tsx'
import { TrafficBar } from './traffic-bar.tsx'
import './plan-details.css'

/** The content of the detailed membership card: traffic, expiry and the time of the last update. */
export function PlanDetails({ account }: { account: SimpleAccount }) {
  const texts = useAppLocalizations()
  const { subscription, syncedAt } = account.state
  // Only a free daily plan with a known reset time gets a truthy value. It selects both the label
  // and the content of the row, so the two can't disagree; otherwise the row shows the expiry.
  const resetAt = freeDaily(account) && subscription?.nextResetAt
  return (
    <div className="plan-details">
      <div className="meta-row">
        <div className="stack">
          <span>{texts.simpleSubscription}</span>
          <b className="plan-name two-lines">{accountName(account, texts)}</b>
        </div>
        <AccountBadge account={account} />
      </div>
      <TrafficBar account={account} />
      <Divider />
      <div className="meta-row">
        <span>{resetAt ? texts.simpleResetCountdown : texts.expireTime}</span>
        <span className="end">
          {resetAt ? <PlatformResetCountdown resetAt={resetAt} /> : expiry(account, texts)}
        </span>
      </div>
      <AccountFailure account={account} />
      <div className="meta-row last">
        {syncedAt && (
          <span className="synced">
            <GlyphIcon glyph={AppGlyphs.cloud} size={15} />
            {texts.simpleUpdatedAt(simpleUpdateTime(texts, syncedAt))}
          </span>
        )}
        <PlatformMembershipAction />
      </div>
    </div>
  )
}
