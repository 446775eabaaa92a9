import {
  badge,
  isActive,
  linesTitle,
  mascotExpression,
  simpleAccountProvider,
  summary,
} from '../../account/plan/presentation.ts'
import { error } from '../../account/session/state.ts'
import { PebboMascot } from '../../elements/mascot/pebbo-mascot.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { PlatformMembershipAction } from '../../store/membership-action.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import '../../elements/text.css'
import './empty-state.css'

/** Says why there are no lines, and what the person can do about it. */
export function SimpleAccountEmptyState() {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  const isPaid = isActive(account)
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
