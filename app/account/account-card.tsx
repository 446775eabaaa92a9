/*
 * Reads the account and its standing from their providers and renders one card whose controls
 * depend on the status. A guest gets a button that runs the standing's remedy, and everyone else
 * gets a status badge. The text half is a status region, so assistive technology can announce a
 * change of name, summary or failure without moving the focus.
 */
import { TextButton } from '../../kit/controls/button.tsx'
import { SurfaceScope } from '../../kit/theme/surface-scope.tsx'
import { SimpleStatusBadge } from '../elements/simple-status-badge.tsx'
import { useProvider } from '../state/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { error } from './platform-account-state.ts'
import { accountName, badge, isActive, simpleAccountProvider, summary } from './simple-account.ts'
import { simpleAccountStandingProvider } from './simple-account-standing.tsx'
import './account-card.css'

/** Says what plan the person has, and leads to the sign-in. */
export function AccountCard() {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  const { remedy } = useProvider(simpleAccountStandingProvider)
  const isGuest = account.status === 'guest'
  // A failure takes the place of the plan's summary below, while the name and the badge stay as
  // they are.
  const failure = error(account.state, texts)
  return (
    <SurfaceScope level="card">
      <section className="account-card" aria-label={texts.platformAccount}>
        <div role="status">
          <small>{account.state.subscription?.email ?? texts.simpleWelcome}</small>
          <b>{accountName(account, texts)}</b>
          {failure ? <p className="failure">{failure}</p> : <p>{summary(account, texts)}</p>}
        </div>
        <div className="ways">
          {!isGuest && (
            <SimpleStatusBadge positive={isActive(account)}>
              {badge(account, texts)}
            </SimpleStatusBadge>
          )}
          {isGuest && <TextButton onClick={remedy.run}>{texts.simpleLoginAccount}</TextButton>}
        </div>
      </section>
    </SurfaceScope>
  )
}
