/*
 * Puts together the password form, the Google login and the way to registration, and shows the
 * device limit panel instead while the account reports a limit. The login state belongs to the
 * route, so each opening of the page has its own. A finished password sign-in closes the route
 * through the form, while other sign-ins are left to the closing hook.
 */
import { useState } from 'react'
import { TextButton } from '../../../../kit/controls/button.tsx'
import { useRoute } from '../../../../kit/routes/route-context.ts'
import { useContainer, useProvider } from '../../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../../texts/use-app-localizations.ts'
import { googleLoginProvider } from '../../google/login.ts'
import { PlatformGoogleLogin } from '../../google/login-block.tsx'
import { platformAccountProvider } from '../../session/signed-in.ts'
import { busy } from '../../session/state.ts'
import { PlatformAuthLayout } from '../frame.tsx'
import { PlatformLoginLimitPanel } from '../limit-panel.tsx'
import { PlatformAuthProgress } from '../progress.tsx'
import { PlatformAuthPage } from '../registration/page.tsx'
import { useCloseSignedIn } from '../use-close-signed-in.ts'
import { PlatformLoginForm } from './form.tsx'
import { passwordLoginProvider } from './login.ts'

/** The sign-in page. It closes once the person is signed in. */
export function PlatformLoginPage() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const { route } = useRoute()
  const provider = passwordLoginProvider(route.id)
  const isBusy = useProvider(provider, (login) => login.busy)
  const accountIsBusy = useProvider(platformAccountProvider, busy)
  const loginLimit = useProvider(platformAccountProvider, (account) => account.loginLimit)
  const googleIsBusy = useProvider(googleLoginProvider(route.id), ({ work }) => work !== null)
  // The Google block below gets only the first two conditions, so its own work disables the rest
  // of the page but not the block itself.
  const disabled = isBusy || accountIsBusy || googleIsBusy
  const [isAuthOpen, setIsAuthOpen] = useState(false)
  // `busy` stays true after a successful password sign-in, which holds this hook back until the
  // login is recorded and the form's `onSuccess` closes the route.
  useCloseSignedIn({ unless: isBusy || isAuthOpen })

  const openAuth = async (register: boolean) => {
    // Set before the push and cleared after it settles, so that a sign-in on the pushed page
    // doesn't make this page close underneath it.
    setIsAuthOpen(true)
    await route.navigator.push(() => <PlatformAuthPage register={register} />)
    setIsAuthOpen(false)
  }
  // The limit panel waits until the password login is no longer busy. Its key is the ticket, so a
  // limit with a new ticket starts a fresh panel without the earlier selection.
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
            onSuccess={() => void notifier(provider).finish()}
          />
        ) : (
          <>
            <PlatformLoginForm
              disabled={disabled}
              onSuccess={() => route.close(true)}
              onForgotten={() => void openAuth(false)}
            />
            <PlatformGoogleLogin disabled={isBusy || accountIsBusy} />
            <TextButton disabled={disabled} onClick={() => void openAuth(true)}>
              {texts.platformRegister}
            </TextButton>
          </>
        )}
      </PlatformAuthLayout>
    </PlatformAuthProgress>
  )
}
