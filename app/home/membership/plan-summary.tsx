/*
 * Sums up the plan in a few lines for the compact card. The status decides the layout: a paid plan
 * shows its name and expiry, while others get a heading, the summary and the buttons for a next
 * step. The same message can arrive as summary, badge and error, so the parts are compared to show
 * it once.
 */
import { TextButton } from '../../../kit/controls/button.tsx'
import {
  accountName,
  badge,
  expiry,
  type SimpleAccount,
  summary,
} from '../../account/plan/presentation.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { PlatformMembershipAction } from '../../store/membership-action.tsx'
import { openSimpleStore } from '../../store/open-store.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AccountBadge, AccountFailure } from './account-status.tsx'
import './plan-summary.css'

interface PlanSummaryProps {
  account: SimpleAccount
  /**
   * Only has an effect for guests.
   */
  showStoreEntry?: boolean
}

/** The content of the compact membership card. A paid plan has no button for a next step. */
export function PlanSummary({ account, showStoreEntry }: PlanSummaryProps) {
  const texts = useAppLocalizations()
  // Opening the store happens in a click handler, where hooks can't be called, so the container is
  // fetched here.
  const container = useContainer()
  const isPaid = account.status === 'paid'
  const isGuest = account.status === 'guest'
  // When the service is out of reach, summary, badge and error are the same sentence. The badge is
  // then dropped here, `AccountFailure` drops the error, and the sentence appears once, next to
  // the button.
  const words = summary(account, texts)
  // If the summary has the same text as the badge, only the summary is shown.
  const hasBadge = words !== badge(account, texts)
  return (
    <>
      <div className="plan-summary">
        <div className="meta-row">
          <div className="stack">
            {!isPaid && <span>{isGuest ? texts.simpleWelcome : texts.platformCurrentPlan}</span>}
            <b className="plan-name two-lines">{accountName(account, texts)}</b>
            {isPaid && <span>{expiry(account, texts)}</span>}
          </div>
          {hasBadge && <AccountBadge account={account} />}
        </div>
        {!isPaid && (
          <div className="meta-row">
            <span>{words}</span>
            <div className="ways">
              {isGuest && showStoreEntry && (
                <TextButton
                  className="membership-action"
                  onClick={() => openSimpleStore(container)}
                >
                  {texts.simpleStore}
                </TextButton>
              )}
              <PlatformMembershipAction compact />
            </div>
          </div>
        )}
      </div>
      <AccountFailure account={account} />
    </>
  )
}
