/*
 * Puts the page for a registration or a password reset together from the form's state, the
 * account's device limit and the Google sign-in. It shows the fields, or for a registration that
 * met the limit, the panel to choose which devices give way. Each part reports back through
 * callbacks to the same `AuthForm`.
 */
import { TextButton } from '../../../../kit/controls/button.tsx'
import { useRoute } from '../../../../kit/routes/route-context.ts'
import { useContainer, useProvider } from '../../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../../texts/use-app-localizations.ts'
import { googleLoginProvider } from '../../google/login.ts'
import { PlatformGoogleLogin } from '../../google/login-block.tsx'
import { platformAccountProvider } from '../../session/signed-in.ts'
import { PlatformAuthLayout } from '../frame.tsx'
import { PlatformLoginLimitPanel } from '../limit-panel.tsx'
import { PlatformAuthProgress } from '../progress.tsx'
import { useCloseSignedIn } from '../use-close-signed-in.ts'
import { AuthFields } from './fields.tsx'
import { authFormProvider, typedInvite } from './form.ts'

/** A registration, or the reset of a forgotten password. Closes itself once the person is signed in. */
export function PlatformAuthPage({ register }: { register: boolean }) {
  const texts = useAppLocalizations()
  const { route } = useRoute()
  // Keyed by the route, so that another opening of the page gets a form of its own.
  const provider = authFormProvider(route.id, register)
  const state = useProvider(provider)
  const form = useContainer().notifier(provider)
  const loginLimit = useProvider(platformAccountProvider, (account) => account.loginLimit)
  const googleIsBusy = useProvider(googleLoginProvider(route.id), ({ work }) => work !== null)
  const isSubmitting = state.work === 'submitting'
  // Either way of signing in blocks the fields while it runs. The Google block is disabled just by
  // the form's work, as the other half is its own.
  const disabled = state.work !== null || googleIsBusy
  const close = () => route.close(null)
  // A successful `submit` leaves `work` at 'submitting', so there `onSuccess` closes the page.
  // This hook covers sign-ins that happen otherwise, such as through Google or after devices were
  // replaced.
  useCloseSignedIn({ unless: isSubmitting })
  // The limit matters here for a registration alone; after a reset the person signs in on the page
  // before. The ticket as key gives a new limit a fresh panel, without the earlier choice of
  // devices.
  return (
    <PlatformAuthProgress
      busy={isSubmitting}
      message={register ? texts.platformRegistering : texts.platformResettingPassword}
    >
      <PlatformAuthLayout
        title={register ? texts.platformRegister : texts.platformForgotPassword}
        subtitle={register ? texts.platformRegisterSubtitle : texts.platformForgotPasswordSubtitle}
      >
        {register && loginLimit && !isSubmitting ? (
          <PlatformLoginLimitPanel
            key={loginLimit.loginTicket}
            limit={loginLimit}
            onBack={() => form.cancelReplacement()}
            onSuccess={() => void form.finish()}
          />
        ) : (
          <>
            <AuthFields state={state} form={form} disabled={disabled} onSuccess={close} />
            {register && (
              <PlatformGoogleLogin
                register
                acceptedTerms={state.entries.terms}
                inviteCode={typedInvite(state)}
                disabled={state.work !== null}
                onInviteError={(error) => form.setInviteError(error)}
              />
            )}
            <TextButton disabled={disabled} onClick={close}>
              {texts.platformBackToLogin}
            </TextButton>
          </>
        )}
      </PlatformAuthLayout>
    </PlatformAuthProgress>
  )
}
