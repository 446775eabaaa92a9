/*
 * Signs in with an address and a password, starting from the logins stored on this device. The
 * stored logins are loaded once and then kept in the form's state, where choosing a known address
 * fills in its password and unticking the box removes it. Submitting hands the values to the
 * caller, and if nobody is signed in afterwards, the reason is taken from the account's state and
 * shown.
 */
import {
  type FormEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { FilledButton } from '../../../kit/controls/button.tsx'
import { Checkbox } from '../../../kit/controls/checkbox.tsx'
import { FilledInputTheme } from '../../../kit/input/input-decorator.tsx'
import { TextField } from '../../../kit/input/text-field.tsx'
import { compactError } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { syncStepLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { error } from '../session/state.ts'
import { isOf, platformLoginStoreProvider, type SavedPlatformLogin } from './login-store.ts'

interface PlatformLoginFormProps {
  /** Gives whether the person is signed in now. */
  onSubmit: (login: { email: string; password: string }, remembers: boolean) => Promise<boolean>
}

/** Offers the logins that were used on this device, and keeps their passwords if the person wants that. */
export function PlatformLoginForm({ onSubmit }: PlatformLoginFormProps) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const account = useProvider(platformAccountProvider)
  // Stays empty until the stored logins are loaded, and also if that fails; the form can be used
  // without them.
  const [logins, setLogins] = useState<readonly SavedPlatformLogin[]>([])
  const [email, setEmail] = useState('')
  const [password, setPassword] = useState('')
  const [remembers, setRemembers] = useState(false)
  const [message, setMessage] = useState('')
  // Links the address field to its list of suggestions, with an id that is unique even if the form
  // is shown twice.
  const emails = useId()
  const emailField = useRef<HTMLInputElement>(null)
  const passwordField = useRef<HTMLInputElement>(null)

  // A null password stands for a login whose password isn't kept: the field is left empty and the
  // box unticked.
  const fillIn = ({ email, password }: SavedPlatformLogin) => {
    setEmail(email)
    setPassword(password ?? '')
    setRemembers(password !== null)
  }
  // An effect event sees the values at the time the logins arrive, not those of the first render.
  // So if the person has typed something meanwhile, it is not overwritten, and typing doesn't load
  // the logins again.
  const offer = useEffectEvent((logins: readonly SavedPlatformLogin[]) => {
    setLogins(logins)
    if (logins[0] && email === '' && password === '') fillIn(logins[0])
  })
  useEffect(() => {
    notifier(platformLoginStoreProvider)
      .load()
      .then(offer, (error) => logFailure('Reading the logins', error))
  }, [notifier])

  /** The password goes with the address, however that is written. */
  const changeEmail = (text: string) => {
    setEmail(text)
    // `email` is still the address before this change. If both are the same login, only the
    // spelling differs and the password may stay.
    if (isOf({ email }, text)) return
    const login = logins.find((login) => isOf(login, text))
    // Keeps the text as typed instead of the stored spelling, which would change the field under
    // the person's hands. For an unknown address the password is emptied, so that one login's
    // password is never sent with another address.
    if (login) fillIn({ ...login, email: text })
    else setPassword('')
  }
  // Ticking the box stores nothing yet; the choice is only passed on with the next submission.
  // Unticking takes effect at once, without waiting for a sign-in.
  const changeRemembers = async (remembers: boolean) => {
    setRemembers(remembers)
    if (remembers) return
    // The copy in the form has to lose the password too, or returning to this address would fill
    // it in again.
    setLogins(logins.map((login) => (isOf(login, email) ? { ...login, password: null } : login)))
    try {
      await notifier(platformLoginStoreProvider).forgetPassword(email)
    } catch (error) {
      logFailure('Forgetting a password', error)
      setMessage(texts.platformLoginStorageFailed)
    }
  }
  /** Leads the person to what they can do about it. */
  const complain = (message: string, field: RefObject<HTMLInputElement | null>) => {
    // A field that is still disabled takes no focus.
    flushSync(() => setMessage(message))
    field.current?.focus()
  }
  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // A submission while a step is running is ignored, so that two sign-ins don't overlap.
    if (account.step) return
    if (!email.trim()) return complain(texts.emptyTip(texts.platformEmail), emailField)
    if (!password) return complain(texts.emptyTip(texts.platformPassword), passwordField)
    setMessage('')
    // Empties the field before the wait. The constant `password` of this render keeps its value,
    // so the call below still gets what was typed, but after a failure it has to be typed again,
    // which is why the focus goes there.
    setPassword('')
    if (await onSubmit({ email, password }, remembers)) return
    // Read anew from the notifier, because `account` belongs to the render in which the submission
    // began.
    const { state } = notifier(platformAccountProvider)
    // A reached device limit is not a mistake in the form, so it gets no message here.
    if (state.loginLimit) return
    complain(error(state, texts) ?? texts.platformRequestFailed, passwordField)
  }
  return (
    <form noValidate onSubmit={(event) => void submit(event)}>
      <h2>{texts.platformAuthWelcome}</h2>
      <p>{texts.platformLoginRequired}</p>
      <fieldset disabled={account.step !== null}>
        <FilledInputTheme>
          <TextField
            ref={emailField}
            aria-label={texts.platformEmail}
            placeholder={texts.platformEmail}
            type="email"
            autoComplete="username"
            list={emails}
            value={email}
            onChange={changeEmail}
          />
          <TextField
            ref={passwordField}
            aria-label={texts.platformPassword}
            placeholder={texts.platformPassword}
            type="password"
            autoComplete="current-password"
            value={password}
            onChange={setPassword}
          />
        </FilledInputTheme>
        <datalist id={emails}>
          {logins.map(({ email }) => (
            <option key={email} value={email} />
          ))}
        </datalist>
        <label className="remember">
          <Checkbox value={remembers} onChange={(value) => void changeRemembers(value)} />
          {texts.platformRememberPassword}
        </label>
        {message && (
          <p className="failure" role="alert">
            {message}
          </p>
        )}
        <FilledButton type="submit">
          {account.step ? syncStepLabel(account.step, texts) : texts.platformLogin}
        </FilledButton>
      </fieldset>
    </form>
  )
}

/**
 * Failures of the login storage are logged as warnings and don't stop a sign-in.
 */
const logFailure = (what: string, error: unknown) =>
  commonPrint.log(`${what} failed: ${compactError(error)}`, 'warning')
