/*
 * Draws the form with which a person signs in or registers through Google, and passes its actions
 * on to a notifier that does the work. The notifier's state decides what shows: the code field
 * once an address needs confirming, the cancel button while an authorization runs or is kept, and
 * the notice. The same submit starts the first attempt and, later, sends the typed code along with
 * the kept authorization.
 */
import type { FormEvent } from 'react'
import { useEffect, useRef } from 'react'
import { OutlinedButton, TextButton } from '../../../kit/controls/button.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { announced } from '../../../kit/status/live-region.tsx'
import { isObject } from '../../common/records/json.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { platformPublicConfigProvider } from '../../platform/operations/public-config.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { EmailCodeField, focusField } from '../sign-in/fields/field.tsx'
import { platformAuthButtonStyle } from '../sign-in/frame.tsx'
import googleMark from './google-signin.svg'
import { googleLoginProvider } from './login.ts'
import './login-block.css'

interface PlatformGoogleLoginProps {
  /** Whether the person wants a new account, for which they must accept the terms first. */
  register?: boolean
  acceptedTerms?: boolean
  inviteCode?: string
  /** Whether another request of the page is running. */
  disabled: boolean
  /**
   * Gets null when an attempt starts, and the message when the service rejects the code. Without
   * it, that error shows as the block's own notice.
   */
  onInviteError?: (error: string | null) => void
}

/** The Google sign-in below a page's form. It renders nothing unless the service offers it. */
export function PlatformGoogleLogin(props: PlatformGoogleLoginProps) {
  const {
    register = false,
    acceptedTerms = false,
    inviteCode = '',
    disabled,
    onInviteError,
  } = props
  const texts = useAppLocalizations()
  // Keyed by the route's id, so each opened page has its own attempt, code and notice.
  const provider = googleLoginProvider(useRoute().route.id)
  const { work, isAuthorized, emailToVerify, code, notice } = useProvider(provider)
  const login = useContainer().notifier(provider)
  // While the configuration has no value, the sign-in counts as not offered.
  const isOffered = useProvider(platformPublicConfigProvider, ({ value }) => {
    const offer = value?.google_login_android
    return isObject(offer) && offer.enabled === true
  })
  const form = useRef<HTMLFormElement>(null)
  // Runs after the render that adds the code field, so the field exists when it gets the focus.
  useEffect(() => {
    if (emailToVerify !== null) focusField(form.current, 'code')
  }, [emailToVerify])
  // Placed after the hooks, because React needs the same hooks in the same order on each render.
  if (!isOffered) return null

  const lacksTerms = register && !acceptedTerms
  // `work` covers this form's own requests, `disabled` those of the rest of the page.
  const canStart = !disabled && work === null && !lacksTerms
  const submit = (event: FormEvent) => {
    event.preventDefault()
    const options = { register, termsAccepted: acceptedTerms, inviteCode, onInviteError }
    if (canStart) void login.signIn(options)
  }
  const action = emailToVerify === null ? texts.platformGoogleContinue : texts.platformLogin
  return (
    <form ref={form} className="google-login" noValidate onSubmit={submit}>
      <p className="or">{texts.platformGoogleDivider}</p>
      {emailToVerify !== null && (
        <>
          <p ref={announced}>{texts.platformGoogleVerifyEmail(emailToVerify)}</p>
          <EmailCodeField
            action="done"
            value={code}
            onChange={(code) => login.setCode(code)}
            canSend={work === null}
            onSend={() => void login.sendCode()}
          />
        </>
      )}
      <OutlinedButton
        type="submit"
        className={platformAuthButtonStyle}
        icon={<img src={googleMark} width={20} height={20} alt="" />}
        disabled={!canStart}
      >
        {work === 'authorizing' || work === 'entering' ? texts.platformGoogleWaiting : action}
      </OutlinedButton>
      {lacksTerms && <p>{texts.platformGoogleTermsHint}</p>}
      {(work === 'authorizing' || isAuthorized) && (
        <TextButton disabled={work === 'sendingCode'} onClick={() => login.cancel()}>
          {texts.cancel}
        </TextButton>
      )}
      {notice && <InlineMessage answers {...notice} />}
    </form>
  )
}
