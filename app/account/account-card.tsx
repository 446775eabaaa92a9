import { FilledButton, TextButton } from '../../kit/controls/button.tsx'
import { rootNavigatorProvider } from '../elements/root-navigator.ts'
import { taskRunnerProvider } from '../elements/task-runner.ts'
import { useContainer, useProvider } from '../state/use-provider.ts'
import { syncStepLabel } from '../texts/labels.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { platformAccountProvider } from './platform-account.ts'
import { error } from './platform-account-state.ts'
import { PlatformLoginPage } from './platform-login-page.tsx'
import './account-card.css'

/** Says who is signed in, and leads in and out. */
export function AccountCard() {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const account = useProvider(platformAccountProvider)
  const isSignedIn = account.session !== null
  const signOut = () =>
    notifier(taskRunnerProvider).safeRun(() => notifier(platformAccountProvider).logout())
  const signIn = () => read(rootNavigatorProvider).push(() => <PlatformLoginPage />)
  return (
    <section className="account-card" aria-label={texts.platformAccount}>
      <div role="status">
        <b>{account.subscription?.email ?? texts.platformAccount}</b>
        <p>
          {account.step
            ? syncStepLabel(account.step, texts)
            : (error(account, texts) ?? account.subscription?.name ?? texts.platformLoginRequired)}
        </p>
      </div>
      {isSignedIn ? (
        <TextButton onClick={() => void signOut()}>{texts.platformLogout}</TextButton>
      ) : (
        <FilledButton onClick={() => void signIn()}>{texts.platformLogin}</FilledButton>
      )}
    </section>
  )
}
