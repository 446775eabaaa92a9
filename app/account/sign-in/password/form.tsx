/*
 * Renders the e-mail and password form and passes what is typed to the login notifier of the
 * current route. That notifier holds the values; the component itself keeps only a reference to
 * the form element. On submit it awaits the notifier's outcome, then either reports success to its
 * parent or moves the focus to the field that the outcome names.
 */
import { type FormEvent, useRef } from 'react'
import { FilledButton, TextButton } from '../../../../kit/controls/button.tsx'
import { Checkbox } from '../../../../kit/controls/checkbox.tsx'
import { useRoute } from '../../../../kit/routes/route-context.ts'
import { AppGlyphs } from '../../../elements/app-glyphs.ts'
import { InlineMessage } from '../../../elements/messages/inline-message.tsx'
import { useContainer, useProvider } from '../../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../../texts/use-app-localizations.ts'
import { PlatformEmailField } from '../fields/email-field.tsx'
import { focusField, PlatformAuthField } from '../fields/field.tsx'
import { platformAuthButtonStyle } from '../frame.tsx'
import { passwordLoginProvider } from './login.ts'
import './form.css'

interface PlatformLoginFormProps {
  disabled: boolean
  onSuccess: () => void
  /** Called for a forgotten password. */
  onForgotten: () => void
}

/** Offers the logins that were used on this device, and keeps their passwords if the person wants that. */
export function PlatformLoginForm({ disabled, onSuccess, onForgotten }: PlatformLoginFormProps) {
  const texts = useAppLocalizations()
  // The page looks up its provider by the same route id, so the page and this form work on one
  // state.
  const provider = passwordLoginProvider(useRoute().route.id)
  const { email, password, remembers, logins, error } = useProvider(provider)
  const login = useContainer().notifier(provider)
  const form = useRef<HTMLFormElement>(null)

  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // A submission while disabled is dropped, so that no second login starts beside a running
    // request.
    if (disabled) return
    const outcome = await login.login()
    // After 'limit' the page puts the limit panel in place of this form, so there is no field to
    // focus. The two outcomes left, 'email' and 'password', are themselves field names.
    if (outcome === 'signedIn') onSuccess()
    else if (outcome !== 'limit') focusField(form.current, outcome)
  }
  return (
    <form
      ref={form}
      className="login-form"
      noValidate
      onFocus={() => login.touch()}
      onSubmit={(event) => void submit(event)}
    >
      <PlatformEmailField
        readOnly={disabled}
        value={email}
        remembered={logins.map(({ email }) => email)}
        onChange={(email) => login.setEmail(email)}
        onSelected={(email) => {
          // The choice comes first and fills in the remembered password, if there is one; with the
          // focus on that field, Enter can then submit. An address without a remembered login is
          // handled as if it had been typed.
          login.chooseEmail(email)
          focusField(form.current, 'password')
        }}
      />
      <PlatformAuthField
        name="password"
        label={texts.platformPassword}
        glyph={AppGlyphs.lock}
        action="done"
        isPassword
        autoComplete="current-password"
        readOnly={disabled}
        value={password}
        onChange={(password) => login.setPassword(password)}
      />
      <div className="options">
        <label>
          <Checkbox
            disabled={disabled}
            value={remembers}
            onChange={(remembers) => void login.setRememberPassword(remembers)}
          />
          {texts.platformRememberPassword}
        </label>
        <TextButton disabled={disabled} onClick={onForgotten}>
          {texts.platformForgotPassword}
        </TextButton>
      </div>
      {error && <InlineMessage answers level="error" message={error} />}
      <FilledButton type="submit" className={platformAuthButtonStyle} disabled={disabled}>
        {texts.platformLogin}
      </FilledButton>
    </form>
  )
}
