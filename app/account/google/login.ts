import { logFailure } from '../../common/log/log.ts'
import { isList, type JsonObject } from '../../common/records/json.ts'
import { string } from '../../common/records/kind.ts'
import { pause } from '../../common/tasks/pause.ts'
import { unlessAborted } from '../../common/tasks/unless-aborted.ts'
import { isBlank } from '../../common/text.ts'
import { PlatformApiException, requestFailed } from '../../platform/api-exception.ts'
import {
  platformApiProvider,
  platformInstallationFieldsProvider,
} from '../../platform/api-provider.ts'
import { logoutDevice } from '../../platform/operations/devices.ts'
import { googleLogin } from '../../platform/operations/google-sign-in.ts'
import { PlatformAuthSession, sendEmailCode } from '../../platform/operations/sign-in.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { family, provide } from '../../state/container/provide.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { error } from '../session/state.ts'
import { platformInviteStoreProvider } from '../sign-in/invite-store.ts'
import { authorizeWithGoogle } from './authorization.ts'

export interface GoogleLoginState {
  /** "authorizing" can be cancelled, "entering" can't. */
  readonly work: 'authorizing' | 'entering' | 'sendingCode' | null
  /** Whether Google's authorization is kept for the next attempt. */
  readonly isAuthorized: boolean
  /** The e-mail address of an existing account, whose owner must confirm it with a code. */
  readonly emailToVerify: string | null
  readonly code: string
  readonly notice: { readonly message: string; readonly level: 'error' | 'success' } | null
}

export interface GoogleLoginOptions {
  /** Whether the person wants a new account. */
  readonly register: boolean
  readonly termsAccepted: boolean
  /** The invitation code as typed. */
  readonly inviteCode: string
  /** Receives the error of the invitation code, on pages that have a field for it. */
  readonly onInviteError?: (error: string | null) => void
}

const idle: GoogleLoginState = {
  work: null,
  isAuthorized: false,
  emailToVerify: null,
  code: '',
  notice: null,
}

/** The Google sign-in of an open page. */
class GoogleLogin extends Notifier<GoogleLoginState> {
  #attempt = new AbortController()
  #authorization: JsonObject | undefined
  /** When the last code was sent, on the clock of `performance.now()`. */
  #codeSentAt = -Infinity

  protected override build(): GoogleLoginState {
    this.onDispose(() => this.#attempt.abort())
    return idle
  }

  async signIn(options: GoogleLoginOptions): Promise<void> {
    if (this.state.work !== null) return
    const { signal } = this.#attempt
    // Another code can be requested at once, since this attempt may use up the last one or lead to another address.
    this.#codeSentAt = -Infinity
    this.change({ work: 'authorizing', notice: null })
    options.onInviteError?.(null)
    try {
      const answer = await this.#askUntilAnswered(options, signal)
      await (signal.aborted ? this.#revoke(answer) : this.#take(answer))
    } catch (failure) {
      if (!signal.aborted) this.#fail(failure, options)
    } finally {
      if (!signal.aborted) this.change({ work: null })
    }
  }

  setCode(code: string): void {
    this.change({ code })
  }

  async sendCode(): Promise<void> {
    const { work, emailToVerify } = this.state
    if (work !== null || emailToVerify === null) return
    const { signal } = this.#attempt
    try {
      if (performance.now() - this.#codeSentAt > 60_000) {
        this.change({ work: 'sendingCode', notice: null })
        await sendEmailCode(this.read(platformApiProvider), emailToVerify, signal)
        this.#codeSentAt = performance.now()
      }
      const message = currentAppLocalizations.value.platformCodeSent
      this.change({ work: null, notice: { message, level: 'success' } })
    } catch (failure) {
      if (signal.aborted) return
      this.change({ work: null })
      this.#complain(reportFailure('Sending a code', failure))
    }
  }

  cancel(): void {
    this.#attempt.abort()
    this.#attempt = new AbortController()
    this.#forget()
  }

  /** Repeats Google's authorization when the service answers that it has expired. */
  async #askUntilAnswered(options: GoogleLoginOptions, signal: AbortSignal): Promise<JsonObject> {
    for (let attempt = 0; ; attempt++) {
      try {
        return await this.#ask(options, signal)
      } catch (failure) {
        const status = failure instanceof PlatformApiException ? failure.statusCode : null
        if (signal.aborted || (status !== 401 && status !== 410)) throw failure
      }
      this.#hold(undefined)
      await unlessAborted(signal, pause(2000 << Math.min(attempt, 4)))
    }
  }

  async #ask(options: GoogleLoginOptions, signal: AbortSignal): Promise<JsonObject> {
    const { read, ready } = this
    const installation = await ready(platformInstallationFieldsProvider)
    const authorization =
      this.#authorization ?? (await authorizeWithGoogle(options, signal, { read, ready }))
    const invitation = await this.notifier(platformInviteStoreProvider).selection(
      options.inviteCode,
    )
    signal.throwIfAborted()
    this.#hold(authorization)
    const { emailToVerify, code } = this.state
    // Cancelling doesn't abort this request: its answer may hold a new session, which must then be ended.
    return await googleLogin(read(platformApiProvider), {
      ...authorization,
      ...(invitation.inviteCode && { invite_code: invitation.inviteCode }),
      ...(invitation.inviteSource && { invite_source: invitation.inviteSource }),
      accepted_terms: options.termsAccepted,
      ...(emailToVerify !== null && { email_code: code.trim() }),
      ...installation,
    })
  }

  async #take(answer: JsonObject): Promise<void> {
    if (answer.requires_email_verification === true) {
      this.change({ emailToVerify: readAnswer(() => string.fromJson(answer.email ?? null)) })
      return
    }
    const account = this.notifier(platformAccountProvider)
    const invitations = this.notifier(platformInviteStoreProvider)
    this.change({ work: 'entering' })
    this.#hold(undefined)
    await account.adoptSession(readAnswer(() => PlatformAuthSession.fromJson(answer)))
    if (answer.is_new_user === true) await invitations.clear()
    if (account.state.session !== null) return
    const texts = currentAppLocalizations.value
    this.#forget()
    this.#complain(error(account.state, texts) ?? texts.platformRequestFailed)
  }

  /** Ends the session of a cancelled sign-in, which would count against the device limit. */
  async #revoke({ auth_data: session }: JsonObject): Promise<void> {
    if (typeof session !== 'string') return
    await logoutDevice(this.read(platformApiProvider), session).catch((failure: unknown) =>
      logFailure('Ending a session that came too late failed', failure),
    )
  }

  #fail(failure: unknown, { onInviteError }: GoogleLoginOptions): void {
    if (this.notifier(platformAccountProvider).acceptLoginLimit(failure)) return this.#forget()
    const errors = failure instanceof PlatformApiException ? failure.errors.invite_code : null
    const [inviteError] = isList(errors) ? errors : []
    const isTold = typeof inviteError === 'string' && !isBlank(inviteError)
    if (isTold && onInviteError) onInviteError(inviteError)
    else this.#complain(reportFailure('Signing in with Google', failure))
  }

  #hold(authorization: JsonObject | undefined): void {
    this.#authorization = authorization
    this.change({ isAuthorized: authorization !== undefined })
  }

  #forget(): void {
    this.#authorization = undefined
    this.state = idle
  }

  #complain(message: string): void {
    this.change({ notice: { message, level: 'error' } })
  }
}

/** Replaces the error for an invalid answer by one with a sentence for the person. */
function readAnswer<T>(read: () => T): T {
  try {
    return read()
  } catch (cause) {
    throw requestFailed(cause)
  }
}

/** The state of one opening of a page, by the id of its route. */
export const googleLoginProvider = family((_page: number) =>
  provide(GoogleLogin, { keepAlive: false }),
)
