/*
 * Draws the form for a registration or a password reset from the state it is handed, and gives
 * each entry back to the `AuthForm`, which answers with a new state. The parts keep no entries of
 * their own, so what is on screen follows `state.entries`. Pressing a button runs an action of the
 * form; its outcome either reports the sign-in to the page or names the field that gets the focus.
 * The public options decide which parts appear: a code field, or a button to the website in place
 * of the fields.
 */
import { type FormEvent, useId, useRef } from 'react'
import { FilledButton, TextButton } from '../../../../kit/controls/button.tsx'
import { Card } from '../../../../kit/controls/card.tsx'
import { Checkbox } from '../../../../kit/controls/checkbox.tsx'
import { GlyphIcon } from '../../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../../kit/glyphs/glyphs.ts'
import { useNavigator } from '../../../../kit/routes/route-context.ts'
import { AppGlyphs } from '../../../elements/app-glyphs.ts'
import { InlineMessage } from '../../../elements/messages/inline-message.tsx'
import { useAppLocalizations } from '../../../texts/use-app-localizations.ts'
import { showPlatformLegalSheet } from '../../../web/legal-sheet.tsx'
import { AccountGlyphs } from '../../glyphs.ts'
import { PlatformEmailField } from '../fields/email-field.tsx'
import { EmailCodeField, focusField, PlatformAuthField } from '../fields/field.tsx'
import { platformAuthButtonStyle } from '../frame.tsx'
import type { AuthEntries } from './entries.ts'
import {
  AuthForm,
  type AuthFormState,
  type AuthOutcome,
  inviteFromLink,
  needsCode,
  needsWeb,
} from './form.ts'
import './fields.css'

interface FieldsProps {
  state: AuthFormState
  form: AuthForm
  /**
   * True while the form works or a Google sign-in runs. The text fields then turn read-only and
   * keep their text.
   */
  disabled: boolean
}

/** The form to register or to reset a password, with its messages and its button. */
export function AuthFields({ onSuccess, ...props }: FieldsProps & { onSuccess: () => void }) {
  const { state, form, disabled } = props
  const { register, options, entries, error, success } = state
  const texts = useAppLocalizations()
  const element = useRef<HTMLFormElement>(null)
  // Runs an action of the form and acts on its outcome. An undefined outcome leaves the focus
  // alone, because the messages below the fields already say what happened.
  const run = async (action: () => Promise<AuthOutcome>) => {
    // While disabled, the action isn't called at all, so a second submission can't start beside a
    // running one.
    const outcome = disabled ? undefined : await action()
    // Any outcome but 'signedIn' is the name of an entry, such as 'email', and is looked up inside
    // this form element.
    if (outcome === 'signedIn') onSuccess()
    else if (outcome) focusField(element.current, outcome)
  }
  const submit = (event: FormEvent) => {
    // Without this, the browser would send the form itself and load a page, which would lose the
    // entries.
    event.preventDefault()
    void run(() => form.submit())
  }
  // `noValidate` turns off the browser's own checks, so that mistakes are reported by
  // `form.submit()`. Until the options are loaded, the fields are shown but the submit button is
  // disabled; if loading them failed, a button to retry appears. With a captcha, the fields and
  // the submit button make way for the website, while the invitation and the terms of a
  // registration stay.
  return (
    <form ref={element} className="auth-fields" noValidate onSubmit={submit}>
      {needsWeb(state) ? (
        <>
          <p>{texts.platformWebVerification}</p>
          <FilledButton className={platformAuthButtonStyle} onClick={() => void form.openWeb()}>
            {texts.platformContinueBrowser}
          </FilledButton>
        </>
      ) : (
        <Credentials {...props} onSendCode={() => void run(() => form.sendCode())} />
      )}
      {register && <Invitation {...props} />}
      {register && <Terms {...props} />}
      {error && <InlineMessage answers level="error" message={error} />}
      {error && options === null && !state.loadsOptions && (
        <TextButton onClick={() => void form.loadOptions()}>{texts.retry}</TextButton>
      )}
      {success && <InlineMessage answers level="success" message={success} />}
      {!needsWeb(state) && (
        <FilledButton
          type="submit"
          className={platformAuthButtonStyle}
          disabled={disabled || options === null || (register && !entries.terms)}
        >
          {register ? texts.platformRegister : texts.platformResetPassword}
        </FilledButton>
      )}
    </form>
  )
}

/** The props that bind a text field to its entry. */
const entry = (
  name: Exclude<keyof AuthEntries, 'terms'>,
  { state, form, disabled }: FieldsProps,
) => ({
  name,
  readOnly: disabled,
  value: state.entries[name],
  onChange: (text: string) => form.enter({ [name]: text }),
})

/**
 * The code field is also shown while the options are still null, because `needsCode` assumes a
 * code until it knows better. No code can be sent before they are there.
 */
function Credentials({ onSendCode, ...props }: FieldsProps & { onSendCode: () => void }) {
  const texts = useAppLocalizations()
  const { state, disabled } = props
  // Shared by both password fields. 'new-password' tells password managers to offer a new password
  // instead of filling in a stored one.
  const newPassword = { glyph: AppGlyphs.lock, isPassword: true, autoComplete: 'new-password' }
  // The `action` of each field follows the order on screen: the confirmation is the last field of
  // a reset, but in a registration the invitation comes after it.
  return (
    <>
      <PlatformEmailField {...entry('email', props)} />
      {needsCode(state) && (
        <EmailCodeField
          {...entry('code', props)}
          action="next"
          canSend={state.options !== null && !disabled}
          countdown={state.countdown}
          onSend={onSendCode}
        />
      )}
      <PlatformAuthField
        {...entry('password', props)}
        {...newPassword}
        label={state.register ? texts.platformPassword : texts.platformNewPassword}
        action="next"
      />
      <PlatformAuthField
        {...entry('confirmation', props)}
        {...newPassword}
        label={state.register ? texts.platformConfirmPassword : texts.platformConfirmNewPassword}
        action={state.register ? 'next' : 'done'}
      />
    </>
  )
}

/**
 * The optional invitation code, with a badge, a hint and a gift card as long as the entry is the
 * code from the link.
 */
function Invitation(props: FieldsProps) {
  const texts = useAppLocalizations()
  const hintId = useId()
  const { inviteError } = props.state
  // With the link code 'FRIEND', the entry ' FRIEND ' counts as the link's and 'friend' doesn't.
  // Without a link the code is null, which no text equals, so an empty field gets no badge.
  const isFromLink = inviteFromLink(props.state)
  const badge = (
    <span className="filled-in" data-testid="platform-invite-autofilled">
      <GlyphIcon glyph={Glyphs.check} size={14} />
      {texts.inviteAutofilled}
    </span>
  )
  // The field refers to the hint just while the hint is rendered, since the id would otherwise
  // point to nothing. Typing in the field clears `inviteError`.
  return (
    <div className="invitation">
      <PlatformAuthField
        {...entry('invite', props)}
        label={texts.platformAuthInviteOptional}
        glyph={AccountGlyphs.key}
        action="done"
        autoComplete="off"
        maxLength={64}
        aria-invalid={inviteError !== null}
        aria-describedby={isFromLink ? hintId : undefined}
        suffixIcon={isFromLink && badge}
      />
      {isFromLink && (
        <>
          <p id={hintId}>{texts.inviteAutofilledHint}</p>
          <Card passive className="gift" data-testid="platform-invitee-gift">
            <GlyphIcon glyph={AppGlyphs.gift} />
            <strong>{texts.inviteeGiftTitle}</strong>
            <p>{texts.inviteeGiftBody}</p>
          </Card>
        </>
      )}
      {inviteError && <InlineMessage answers level="error" message={inviteError} />}
    </div>
  )
}

/**
 * The checkbox ignores changes while the form is disabled, so the consent can't be withdrawn
 * during a submission. The buttons for the two documents stand outside the label, so that opening
 * one doesn't tick the box; `aria-label` still names both documents as part of the consent.
 */
function Terms({ state, form, disabled }: FieldsProps) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  const id = useId()
  return (
    <div className="terms">
      <Checkbox
        id={id}
        name="terms"
        aria-label={`${texts.platformAuthAgreement} ${texts.platformTerms}, ${texts.platformPrivacyPolicy}`}
        value={state.entries.terms}
        onChange={(terms) => !disabled && form.enter({ terms })}
      />
      <div>
        <label htmlFor={id}>{texts.platformAuthAgreement}</label>
        <TextButton onClick={() => void showPlatformLegalSheet(navigator, 'protocol')}>
          {texts.platformTerms}
        </TextButton>
        <TextButton onClick={() => void showPlatformLegalSheet(navigator, 'privacypolicy')}>
          {texts.platformPrivacyPolicy}
        </TextButton>
      </div>
    </div>
  )
}
