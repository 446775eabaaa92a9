import { TextButton } from '../../kit/controls/button.tsx'
import { SurfaceScope } from '../../kit/theme/surface-scope.tsx'
import { SimpleStatusBadge } from '../elements/simple-status-badge.tsx'
import { taskRunnerProvider } from '../elements/task-runner.ts'
import { useContainer, useProvider } from '../state/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformAccountProvider } from './platform-account.ts'
import { error } from './platform-account-state.ts'
import { accountName, badge, isActive, simpleAccountProvider, summary } from './simple-account.ts'
import { simpleAccountStandingProvider } from './simple-account-standing.tsx'
import './account-card.css'

/** Says what plan the person has, and leads in and out. */
export function AccountCard() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const account = useProvider(simpleAccountProvider)
  const { remedy } = useProvider(simpleAccountStandingProvider)
  const isGuest = account.status === 'guest'
  const failure = error(account.state, texts)
  const signOut = () =>
    void notifier(taskRunnerProvider).safeRun(() => notifier(platformAccountProvider).logout())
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
          {isGuest ? (
            <TextButton onClick={remedy.run}>{texts.simpleLoginAccount}</TextButton>
          ) : (
            account.state.session !== null && (
              <TextButton onClick={signOut}>{texts.platformLogout}</TextButton>
            )
          )}
        </div>
      </section>
    </SurfaceScope>
  )
}
