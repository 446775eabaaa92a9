import { logFailure } from '../../../common/log/log.ts'
import type { JsonObject } from '../../../common/records/json.ts'
import { isAnswered } from '../../../platform/api-exception.ts'
import { platformApiProvider } from '../../../platform/api-provider.ts'
import { platformPublicConfigProvider } from '../../../platform/operations/public-config.ts'
import { resetPassword, sendEmailCode } from '../../../platform/operations/sign-in.ts'
import { websitePage } from '../../../platform/operations/website.ts'
import { Notifier } from '../../../state/container/notifier.ts'
import { family } from '../../../state/container/provide.ts'
import { NotifierProvider } from '../../../state/container/provider.ts'
import type { Scope } from '../../../state/container/scope.ts'
import { outsideProvider } from '../../../state/machine/outside.ts'
import { currentAppLocalizations } from '../../../texts/app-localizations.ts'
import { reportFailure } from '../../../texts/report-failure.ts'
import { platformAccountProvider } from '../../session/signed-in.ts'
import { error } from '../../session/state.ts'
import { platformInviteStoreProvider } from '../invite-store.ts'
import { runAuthSubmission } from '../submission.ts'
import { type AuthEntries, emailMistake, firstMistake, type Mistake, noEntries } from './entries.ts'

export interface AuthFormState {
  /** Whether the form is for a registration. Otherwise, it resets a forgotten password. */
  readonly register: boolean
  readonly entries: AuthEntries
  /** The service's public configuration, which decides on the required fields; null until it is loaded. */
  readonly options: JsonObject | null
  readonly loadsOptions: boolean
  readonly work: 'submitting' | 'sendingCode' | null
  /** Seconds until another code can be requested. */
  readonly countdown: number
  /** The invitation code that was filled in from a link. */
  readonly linkCode: string | null
  readonly error: string | null
  readonly success: string | null
  readonly inviteError: string | null
}

/** Whether the service requires a captcha, which only its website can show. */
export const needsWeb = ({ options }: AuthFormState): boolean => options?.is_captcha === 1

export const needsCode = ({ register, options }: AuthFormState): boolean =>
  !register || options === null || options.is_email_verify === 1

export const inviteFromLink = ({ linkCode, entries }: AuthFormState): boolean =>
  entries.invite.trim() === linkCode

export const typedInvite = (form: AuthFormState): string =>
  inviteFromLink(form) ? '' : form.entries.invite

/** The result of an action: signed in, or the field to focus next; undefined if the page's messages say enough. */
export type AuthOutcome = 'signedIn' | keyof AuthEntries | undefined

/** The state of an open page to register or to reset a password. */
export class AuthForm extends Notifier<AuthFormState> {
  readonly #register
  readonly #closing = new AbortController()
  #clock: ReturnType<typeof setInterval> | undefined
  /** Whether this form has registered an account, even if the device limit still prevents the sign-in. */
  #hasRegistered = false
  /** The new password of a reset that got no answer. */
  #unansweredPassword: string | undefined

  constructor(scope: Scope, register: boolean) {
    super(scope)
    this.#register = register
  }

  protected override build(): AuthFormState {
    this.onDispose(() => this.#closing.abort())
    this.onDispose(() => clearInterval(this.#clock))
    queueMicrotask(() => void this.loadOptions())
    if (this.#register) void this.#fillLinkedInvite()
    return {
      register: this.#register,
      entries: noEntries,
      options: this.read(platformPublicConfigProvider).value ?? null,
      loadsOptions: true,
      work: null,
      countdown: 0,
      linkCode: null,
      error: null,
      success: null,
      inviteError: null,
    }
  }

  async loadOptions(): Promise<void> {
    this.change({ loadsOptions: true, error: null })
    await this.#try('Asking for the options', async () =>
      this.change({ options: await this.notifier(platformPublicConfigProvider).refresh() }),
    )
    this.change({ loadsOptions: false })
  }

  enter(entries: Partial<AuthEntries>): void {
    this.change({ entries: { ...this.state.entries, ...entries } })
    if (entries.invite !== undefined) this.setInviteError(null)
    const { platformTermsRequired } = currentAppLocalizations.value
    if (entries.terms && this.state.error === platformTermsRequired) this.change({ error: null })
  }

  setInviteError(inviteError: string | null): void {
    this.change({ inviteError })
  }

  async sendCode(): Promise<AuthOutcome> {
    if (!this.#isReady || this.state.countdown > 0) return undefined
    const { email } = this.state.entries
    const mistake = emailMistake(email)
    if (mistake) return this.#complain(mistake)
    this.change({ work: 'sendingCode', error: null, success: null })
    const isSent = await this.#try('Sending a code', () =>
      sendEmailCode(this.read(platformApiProvider), email, this.#closing.signal),
    )
    this.change({ work: null })
    if (!isSent) return undefined
    this.change({ success: currentAppLocalizations.value.platformCodeSent })
    this.#countDown()
    return 'code'
  }

  async submit(): Promise<AuthOutcome> {
    if (!this.#isReady) return undefined
    const { register, entries } = this.state
    const mistake = firstMistake(entries, { code: needsCode(this.state), terms: register })
    if (mistake) return this.#complain(mistake)
    this.change({ work: 'submitting', error: null, success: null })
    // `work` stays set, so that the page doesn't change while it closes.
    if (await (register ? this.#createAccount() : this.#resetPassword())) return 'signedIn'
    this.change({ work: null })
    return undefined
  }

  /** Deletes the used invitation code after a registration. Call this once the person is signed in. */
  async finish(): Promise<void> {
    if (this.#hasRegistered) await this.notifier(platformInviteStoreProvider).clear()
  }

  cancelReplacement(): void {
    this.#hasRegistered = false
    this.notifier(platformAccountProvider).cancelReplacement()
  }

  async openWeb(): Promise<void> {
    const page = websitePage(this.read(platformApiProvider), this.#register ? 'register' : 'forget')
    this.change({ error: null })
    try {
      await this.notifier(outsideProvider).open(page)
    } catch (failure) {
      logFailure('Opening the website failed', failure)
      this.change({ error: currentAppLocalizations.value.platformRequestFailed })
    }
  }

  /** Returns whether the person is signed in. */
  async #createAccount(): Promise<boolean> {
    const { email, password, code } = this.state.entries
    const emailCode = needsCode(this.state) ? code : ''
    const account = this.notifier(platformAccountProvider)
    const invitations = this.notifier(platformInviteStoreProvider)
    const isAsked = await this.#try('Registering', () =>
      runAuthSubmission(async () => {
        const invitation = await invitations.selection(typedInvite(this.state))
        await account.register({ email, password, emailCode, ...invitation })
      }),
    )
    const { session, loginLimit } = account.state
    this.#hasRegistered = session !== null || loginLimit !== null
    if (session !== null) await this.finish()
    if (isAsked && !this.#hasRegistered) {
      const texts = currentAppLocalizations.value
      this.change({ error: error(account.state, texts) ?? texts.platformRequestFailed })
    }
    return session !== null
  }

  /** Returns whether the person is signed in, which only happens after a reset that got no answer. */
  async #resetPassword(): Promise<boolean> {
    const { email, password, code: emailCode } = this.state.entries
    const api = this.read(platformApiProvider)
    const account = this.notifier(platformAccountProvider)
    const isReset = await this.#try('Resetting a password', () =>
      runAuthSubmission(async () => {
        try {
          await resetPassword(api, { email, password, emailCode }, this.#closing.signal)
        } catch (failure) {
          if (!isAnswered(failure)) this.#unansweredPassword = password
          else if (password === this.#unansweredPassword) {
            // The service may have taken the code with the reset whose answer was lost.
            await account.login(email, password)
            if (account.state.session !== null || account.state.loginLimit !== null) return
          }
          throw failure
        }
      }),
    )
    if (!isReset) return false
    if (account.state.session !== null) return true
    this.enter({ password: '', confirmation: '', code: '' })
    this.change({ success: currentAppLocalizations.value.platformPasswordUpdated })
    return false
  }

  async #fillLinkedInvite(): Promise<void> {
    const linkCode = await this.notifier(platformInviteStoreProvider).code()
    if (linkCode === undefined || this.state.entries.invite !== '') return
    this.change({ linkCode })
    this.enter({ invite: linkCode })
  }

  #countDown(): void {
    // Computed from the clock, because the timers of a hidden page are slow, as while the person reads their mail.
    const end = performance.now() + 60_000
    this.change({ countdown: 60 })
    this.#clock = setInterval(() => {
      const countdown = Math.min(
        Math.round((end - performance.now()) / 1000),
        this.state.countdown - 1,
      )
      this.change({ countdown: Math.max(countdown, 0) })
      if (countdown <= 0) clearInterval(this.#clock)
    }, 1000)
  }

  get #isReady(): boolean {
    return this.state.options !== null && !needsWeb(this.state) && this.state.work === null
  }

  /** Returns whether the task has succeeded and the page is still open. */
  async #try(what: string, task: () => Promise<void>): Promise<boolean> {
    try {
      await task()
      return this.mounted
    } catch (failure) {
      if (this.mounted) this.change({ error: reportFailure(what, failure) })
      return false
    }
  }

  #complain({ field, text }: Mistake): AuthOutcome {
    this.change({ error: currentAppLocalizations.value[text] })
    return field
  }
}

/** The state of one opening of the page, by the id of its route. */
export const authFormProvider = family(
  (_page: number, register: boolean) =>
    new NotifierProvider((scope) => new AuthForm(scope, register), false),
)
