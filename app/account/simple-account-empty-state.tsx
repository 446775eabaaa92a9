/*
 * Builds the panel from one account. An active account gets fixed texts about missing lines. Any
 * other gets a heading and a reason derived from its state, and also the membership action. In
 * both cases, an error of the account takes the place of the reason.
 */
import { PebboMascot } from '../elements/pebbo-mascot.tsx'
import { useProvider } from '../state/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { error } from './platform-account-state.ts'
import { PlatformMembershipAction } from './platform-membership-action.tsx'
import {
  badge,
  isActive,
  linesTitle,
  mascotExpression,
  simpleAccountProvider,
  summary,
} from './simple-account.ts'
import '../elements/simple-text.css'
import './simple-account-empty-state.css'

/** Says why there are no lines, and what the person can do about it. */
export function SimpleAccountEmptyState() {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  const isPaid = isActive(account)
  // Only a fallback: the paragraph shows it when `error` gives null or undefined.
  const reason = isPaid ? texts.simpleLinesSyncNotice : summary(account, texts)
  return (
    <div className="simple-account-empty-state">
      <PebboMascot
        state="idle"
        expression={mascotExpression(account)}
        size="132px"
        label={badge(account, texts)}
      />
      <h2>{isPaid ? texts.simpleNoAvailableLine : linesTitle(account, texts)}</h2>
      <p>{error(account.state, texts) ?? reason}</p>
      {!isPaid && <PlatformMembershipAction />}
    </div>
  )
}
