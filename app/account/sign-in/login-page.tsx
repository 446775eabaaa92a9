/*
 * Brings together the ways to sign in: by password, with Google, or through a second page for
 * registration and forgotten passwords. Each of them ends in the same `close`. If the account
 * reports a device limit, the panel for it replaces the forms until the person goes back or
 * succeeds.
 */
import { TextButton } from '../../../kit/controls/button.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { googleLoginProvider } from '../google/login.ts'
import { PlatformGoogleLogin } from '../google/login-block.tsx'
import { platformAccountProvider } from '../session/signed-in.ts'
import { busy } from '../session/state.ts'
import { PlatformAuthPage } from './auth-page.tsx'
import { PlatformAuthLayout } from './frame.tsx'
import { PlatformLoginLimitPanel } from './limit-panel.tsx'
import { PlatformLoginForm } from './login-form.tsx'
import { passwordLoginProvider } from './password-login.ts'
import { PlatformAuthProgress } from './progress.tsx'

/** Closes itself once the person is signed in. */
export function PlatformLoginPage() {
  const texts = useAppLocalizations()
  const { read, notifier } = useContainer()
  const { route } = useRoute()
  // The state belongs to the route's id, so that two open sign-in pages don't share their
  // progress.
  const provider = passwordLoginProvider(route.id)
  const isBusy = useProvider(provider, (login) => login.busy)
  const accountIsBusy = useProvider(platformAccountProvider, busy)
  const loginLimit = useProvider(platformAccountProvider, (account) => account.loginLimit)
  const googleIsBusy = useProvider(googleLoginProvider(route.id), ({ work }) => work !== null)
  // Any work in progress disables the form and the registration button. The Google block is told
  // only of the other two kinds, since its own work is known to it.
  const disabled = isBusy || accountIsBusy || googleIsBusy

  const close = () => route.close(true)
  const openAuth = async (register: boolean) => {
    await route.navigator.push(() => <PlatformAuthPage register={register} />)
    // The second page may have been left without signing in, so the session decides whether this
    // page closes too.
    if (read(platformAccountProvider).session !== null) close()
  }
  // The ticket as the panel's key gives a new limit a fresh panel, without the devices selected
  // for the earlier one. After a replacement, `finish` has to complete before the page closes.
  return (
    <PlatformAuthProgress busy={isBusy} message={texts.platformSigningIn}>
      <PlatformAuthLayout
        pageTitle={texts.platformLogin}
        title={texts.platformAuthWelcome}
        subtitle={texts.platformLoginRequired}
      >
        {loginLimit && !isBusy ? (
          <PlatformLoginLimitPanel
            key={loginLimit.loginTicket}
            limit={loginLimit}
            onBack={() => notifier(provider).cancelReplacement()}
            onSuccess={() => void notifier(provider).finish().then(close)}
          />
        ) : (
          <>
            <PlatformLoginForm
              disabled={disabled}
              onSuccess={close}
              onForgotten={() => void openAuth(false)}
            />
            <PlatformGoogleLogin disabled={isBusy || accountIsBusy} onSuccess={close} />
            <TextButton disabled={disabled} onClick={() => void openAuth(true)}>
              {texts.platformRegister}
            </TextButton>
          </>
        )}
      </PlatformAuthLayout>
    </PlatformAuthProgress>
  )
}
