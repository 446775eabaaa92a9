import { logFailure } from '../../../common/log/log.ts'
import { Notifier } from '../../../state/container/notifier.ts'
import { family, provide } from '../../../state/container/provide.ts'
import { currentAppLocalizations } from '../../../texts/app-localizations.ts'
import { platformAccountProvider } from '../../session/signed-in.ts'
import { error } from '../../session/state.ts'
import { runAuthSubmission } from '../submission.ts'
import { isOf, platformLoginStoreProvider, type SavedPlatformLogin } from './login-store.ts'

export interface PasswordLoginState {
  readonly email: string
  readonly password: string
  /** Whether to remember the password after a successful sign-in. */
  readonly remembers: boolean
  /** The logins used on this device, the latest first. */
  readonly logins: readonly SavedPlatformLogin[]
  readonly busy: boolean
  readonly error: string | null
}

/** The result of an attempt: signed in, refused by the device limit, or the name of the field to correct. */
export type LoginOutcome = 'signedIn' | 'limit' | 'email' | 'password'

/** The password sign-in of an open page. */
class PasswordLogin extends Notifier<PasswordLoginState> {
  /** The login to remember if the sign-in succeeds, which may be after other devices were signed out. */
  #pending: SavedPlatformLogin | undefined
  #isTouched = false

  protected override build(): PasswordLoginState {
    void this.#restoreLogin()
    return { email: '', password: '', remembers: false, logins: [], busy: false, error: null }
  }

  /** Called when a field gets the focus. From then on, no remembered login is filled in by itself. */
  touch(): void {
    this.#isTouched = true
  }

  /** Sets the e-mail address. Another address than before also replaces the password, by the remembered one or none. */
  setEmail(email: string): void {
    const login = this.#savedLogin(email)
    if (isOf(this.state, email)) this.change({ email })
    else if (login) this.#selectLogin({ ...login, email })
    else this.change({ email, password: '' })
  }

  /** Selects a suggested e-mail address, with its remembered password. */
  chooseEmail(email: string): void {
    const login = this.#savedLogin(email)
    if (login) this.#selectLogin(login)
    else this.setEmail(email)
  }

  setPassword(password: string): void {
    this.change({ password })
  }

  async setRememberPassword(remembers: boolean): Promise<void> {
    this.change({ remembers })
    if (remembers) return
    const { email, logins } = this.state
    this.change({
      logins: logins.map((login) => (isOf(login, email) ? { ...login, password: null } : login)),
    })
    try {
      await this.notifier(platformLoginStoreProvider).forgetPassword(email)
    } catch (failure) {
      logFailure('Forgetting a password failed', failure)
      this.change({ error: currentAppLocalizations.value.platformLoginStorageFailed })
    }
  }

  async login(): Promise<LoginOutcome> {
    const texts = currentAppLocalizations.value
    const { password, remembers } = this.state
    const email = this.state.email.trim()
    if (!email) return this.#complain(texts.emptyTip(texts.platformEmail), 'email')
    if (!password) return this.#complain(texts.emptyTip(texts.platformPassword), 'password')
    const account = this.notifier(platformAccountProvider)
    this.#pending = { email, password: remembers ? password : null }
    this.change({ busy: true, error: null, password: '' })
    await runAuthSubmission(() => account.login(email, password))
    if (account.state.session !== null) {
      // `busy` stays true, so that the page doesn't change while it closes.
      await this.finish()
      return 'signedIn'
    }
    this.change({ busy: false })
    if (account.state.loginLimit) return 'limit'
    this.#pending = undefined
    return this.#complain(error(account.state, texts) ?? texts.platformRequestFailed, 'password')
  }

  /** Remembers the login after a successful sign-in. */
  async finish(): Promise<void> {
    const login = this.#pending
    this.#pending = undefined
    if (!login) return
    await this.notifier(platformLoginStoreProvider)
      .record(login)
      .catch((failure: unknown) => logFailure('Remembering the login failed', failure))
  }

  /** Gives up a sign-in that waits for devices to be signed out. */
  cancelReplacement(): void {
    this.notifier(platformAccountProvider).cancelReplacement()
    this.#pending = undefined
    this.change({ error: null })
  }

  async #restoreLogin(): Promise<void> {
    try {
      const logins = await this.notifier(platformLoginStoreProvider).load()
      this.change({ logins })
      const { email, password } = this.state
      if (logins[0] && !email && !password && !this.#isTouched) this.#selectLogin(logins[0])
    } catch (failure) {
      logFailure('Reading the logins failed', failure)
    }
  }

  #savedLogin(email: string): SavedPlatformLogin | undefined {
    return this.state.logins.find((login) => isOf(login, email))
  }

  #selectLogin({ email, password }: SavedPlatformLogin): void {
    this.change({ email, password: password ?? '', remembers: password !== null })
  }

  #complain(error: string, field: LoginOutcome): LoginOutcome {
    this.change({ error })
    return field
  }
}

/** The state of one opening of the page, by the id of its route. */
export const passwordLoginProvider = family((_page: number) =>
  provide(PasswordLogin, { keepAlive: false }),
)
