import { isDue } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import { type PlatformApi } from '../../platform/api.ts'
import {
  endedSession,
  isAnswered,
  type PlatformApiException,
} from '../../platform/api-exception.ts'
import {
  platformApiProvider,
  platformInstallationFieldsProvider,
} from '../../platform/api-provider.ts'
import { migratePlatformCredential, platformCredentialKey } from '../../platform/credentials.ts'
import type { InstallationFields } from '../../platform/installation.ts'
import { logoutDevice } from '../../platform/operations/devices.ts'
import {
  isBearer,
  login,
  loginLimitOf,
  type PlatformAuthSession,
  type PlatformLoginLimit,
  type Registration,
  register,
  replaceDevices,
} from '../../platform/operations/sign-in.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import {
  networkErrorMessage,
  userFacingErrorMessage,
} from '../../texts/user-facing-error-message.ts'
import { platformLineKeysProvider, platformLinesProvider } from '../plan/lines.ts'
import { platformProfilesProvider } from '../plan/profiles.ts'
import { renewAccount } from './renew.ts'
import { type PlatformAccountState, signedOut } from './state.ts'
import { accountKeys } from './token-keys.ts'

/**
 * Signs the person in and out, and keeps their account's data up to date.
 *
 * Every sign-in and sign-out aborts the running tasks, which then change nothing any more. Failures are reported in the
 * state, unless a method's comment says that it throws.
 */
export class PlatformAccount extends Notifier<PlatformAccountState> {
  #abortController = new AbortController()
  #renewal: Renewal | undefined
  /** The address of a registration that got no answer. */
  #unansweredEmail: string | undefined

  protected override build(): PlatformAccountState {
    this.onDispose(() => this.#abortController.abort())
    return signedOut
  }

  /** Restores the session of an earlier start. */
  async restore(): Promise<void> {
    const signal = this.#begin({ ...signedOut, step: 'session' })
    const { config } = this.#api
    const { keys } = this.read(deviceProvider)
    try {
      const former = config.legacyOrigins.map((origin) =>
        platformCredentialKey('session', origin, 1),
      )
      await migratePlatformCredential(former, keys, this.#sessionKey, ['.profiles'])
      const [session = null] = await Promise.all([
        keys.read(this.#sessionKey),
        this.notifier(platformProfilesProvider).load(),
        this.notifier(platformLineKeysProvider).load(),
      ])
      signal.throwIfAborted()
      if (session !== null && isBearer(session)) {
        this.change({ session })
        await this.#renew(false)
      } else {
        await this.#clear()
        signal.throwIfAborted()
        this.state = { ...signedOut, code: session === null ? null : 'SESSION_INVALID' }
      }
    } catch (error) {
      if (!signal.aborted) this.#fail(error)
    }
  }

  login(email: string, password: string): Promise<void> {
    return this.#signIn((installation) => login(this.#api, { email, password, installation }))
  }

  register(registration: Omit<Registration, 'installation'>): Promise<void> {
    return this.#signIn((installation) => this.#register({ ...registration, installation }))
  }

  /** Signs in with a session that was obtained in another way, such as through Google. */
  adoptSession(session: PlatformAuthSession): Promise<void> {
    return this.#enter(async () => session)
  }

  /** Returns whether a sign-in was refused by the device limit. Then the person chooses which devices to sign out. */
  acceptLoginLimit(refusal: unknown): boolean {
    const loginLimit = loginLimitOf(refusal)
    if (loginLimit) this.change({ step: null, loginLimit, message: null })
    return loginLimit !== null
  }

  /** Completes the refused sign-in by signing these devices out. */
  async replaceDevices(ids: readonly bigint[]): Promise<void> {
    const { loginLimit, step } = this.state
    if (loginLimit === null || step !== null) return
    await this.#signIn(() => replaceDevices(this.#api, loginLimit.loginTicket, ids), loginLimit)
  }

  cancelReplacement(): void {
    if (this.state.loginLimit) this.change({ loginLimit: null, message: null })
  }

  /**
   * Signs out. Throws when some of the account's data could not be deleted or, with `revoke`, when the service could
   * not end the session; the person is signed out all the same.
   */
  async logout({ revoke = true } = {}): Promise<void> {
    const { session } = this.state
    this.#begin(signedOut)
    await everyOne([this.#clear(), revoke && session !== null && this.#revoke(session)])
  }

  /** Runs an API operation, and throws its errors. Signs out when the service answers that the session has ended. */
  async ask<T>(
    session: string,
    operation: (api: PlatformApi, session: string) => Promise<T>,
  ): Promise<T> {
    try {
      return await operation(this.#api, session)
    } catch (failure) {
      if (endedSession(failure)) await this.#sessionEnded(session, failure)
      throw failure
    }
  }

  /** Loads the plan, the profile and the lines again. */
  async refresh(): Promise<void> {
    await this.#renew(true)
  }

  /**
   * Refreshes an account that was loaded 15 minutes ago or more, and downloads only what is due. With `quietly`, a
   * known plan stays without a message when it can't be loaded again. Returns false after such a hidden failure.
   */
  async refreshIfStale({ quietly = false } = {}): Promise<boolean> {
    return !isDue(this.state.syncedAt, refreshAfterMs) || (await this.#renew(false, quietly))
  }

  /** Refreshes after a change at the service, such as a payment. Returns whether that has succeeded. */
  async refreshAnew(): Promise<boolean> {
    // A running renewal may have loaded the plan before the change, and `refresh` would only join it.
    await this.#renewal?.done
    await this.refresh()
    return this.state.session !== null && this.state.message === null
  }

  #signIn(
    ask: (installation: InstallationFields) => Promise<PlatformAuthSession>,
    loginLimit?: PlatformLoginLimit,
  ): Promise<void> {
    return this.#enter(async (signal) => {
      const installation = await this.ready(platformInstallationFieldsProvider)
      signal.throwIfAborted()
      return await ask(installation)
    }, loginLimit)
  }

  async #register(registration: Registration): Promise<PlatformAuthSession> {
    const { email } = registration
    try {
      // The account exists already if only the answer was lost, and another attempt would be refused.
      if (email === this.#unansweredEmail) return await login(this.#api, registration)
    } catch (refusal) {
      if (!isAnswered(refusal) || loginLimitOf(refusal)) throw refusal
    }
    try {
      return await register(this.#api, registration)
    } catch (failure) {
      this.#unansweredEmail = isAnswered(failure) ? undefined : email
      throw failure
    }
  }

  /** Signs out, and then signs in with the session that `find` returns. */
  async #enter(
    find: (signal: AbortSignal) => Promise<PlatformAuthSession>,
    loginLimit: PlatformLoginLimit | null = null,
  ): Promise<void> {
    const { session } = this.state
    const signal = this.#begin({ ...signedOut, step: 'signIn', loginLimit })
    const leave = [this.#clear(), session !== null && this.#revoke(session)]
    await everyOne(leave).catch(logAccountFailure)
    try {
      // Aborting doesn't cancel this request: its answer may hold a new session, which must then be ended.
      const { authData } = await find(signal)
      if (!(await this.#keep(authData, signal))) return
      this.state = { ...signedOut, session: authData, step: 'signIn' }
      await this.#renew(true)
    } catch (error) {
      if (signal.aborted) return
      const limit = loginLimitOf(error)
      this.state = { ...signedOut, loginLimit: limit ?? loginLimit }
      if (!limit) this.#fail(error)
    }
  }

  /** Returns whether the session was stored. Otherwise it is ended, since it would count against the device limit. */
  async #keep(session: string, signal: AbortSignal): Promise<boolean> {
    let isKept = false
    try {
      if (!signal.aborted) await this.read(deviceProvider).keys.write(this.#sessionKey, session)
      isKept = !signal.aborted
    } finally {
      if (!isKept) await this.#revoke(session).catch(logAccountFailure)
    }
    return isKept
  }

  /** Returns false after a failure that `quietly` has hidden. */
  #renew(force: boolean, quietly = false): Promise<boolean> {
    const running = this.#renewal
    if (running && (running.force || !force)) return running.done
    const { signal } = this.#abortController
    if (running) return running.done.then(() => signal.aborted || this.#renew(force))
    const done = this.#tryToRenew(force, quietly).finally(() => {
      if (this.#renewal === renewal) this.#renewal = undefined
    })
    const renewal: Renewal = { force, done }
    this.#renewal = renewal
    return done
  }

  async #tryToRenew(force: boolean, quietly: boolean): Promise<boolean> {
    const { session } = this.state
    const { signal } = this.#abortController
    if (session === null) return true
    const note = (progress: Partial<PlatformAccountState>) => {
      signal.throwIfAborted()
      this.change(progress)
    }
    try {
      await renewAccount(
        { session, signal, force, note },
        { read: this.read, notifier: this.notifier },
      )
    } catch (error) {
      if (signal.aborted) return true
      const { step, subscription } = this.state
      if (endedSession(error)) {
        await this.#sessionEnded(session, error)
      } else if (quietly && step === 'account' && subscription) {
        logAccountFailure(error)
        this.change({ step: null })
        return false
      } else {
        this.#fail(error)
      }
    }
    return true
  }

  async #sessionEnded(session: string, { code }: PlatformApiException): Promise<void> {
    if (session !== this.state.session || !this.mounted) return
    const isSuspended = code === 'ACCOUNT_SUSPENDED'
    this.#begin({ ...signedOut, code: isSuspended ? code : 'SESSION_INVALID' })
    await this.#clear().catch(logAccountFailure)
  }

  /** Aborts the running tasks, and returns the signal for new ones. */
  #begin(state: PlatformAccountState): AbortSignal {
    this.#abortController.abort()
    this.#abortController = new AbortController()
    this.#renewal = undefined
    this.state = state
    return this.#abortController.signal
  }

  #fail(error: unknown): void {
    logAccountFailure(error)
    const texts = currentAppLocalizations.value
    const message =
      this.state.step === 'profile'
        ? (networkErrorMessage(error, texts) ?? texts.platformConfigUnavailable)
        : userFacingErrorMessage(error, texts)
    this.change({ step: null, message })
  }

  /** Deletes the account's data from the machine. */
  async #clear(): Promise<void> {
    this.notifier(platformLinesProvider).set(null)
    await everyOne([
      this.read(deviceProvider).keys.remove(this.#sessionKey),
      this.notifier(platformProfilesProvider).clear(),
      this.notifier(platformLineKeysProvider).clear(),
    ])
  }

  async #revoke(session: string): Promise<void> {
    try {
      await logoutDevice(this.#api, session)
    } catch (error) {
      if (!endedSession(error)) throw error
    }
  }

  get #api() {
    return this.read(platformApiProvider)
  }

  get #sessionKey() {
    return accountKeys(this.#api.config.platformId).session
  }
}

interface Renewal {
  readonly force: boolean
  readonly done: Promise<boolean>
}

const refreshAfterMs = 900_000

/** Waits until all tasks have settled, then throws the first error. */
async function everyOne(tasks: readonly unknown[]): Promise<void> {
  await Promise.allSettled(tasks)
  await Promise.all(tasks)
}

const logAccountFailure = (error: unknown) => logFailure('account', error)

export const platformAccountProvider = provide(PlatformAccount)

/** The session token. What watches this starts anew with each session. */
export const sessionProvider = derive(({ watch }) => watch(platformAccountProvider).session)

/** Identifies the person across sessions; null until their plan has been loaded. */
export const accountEmailProvider = derive(
  ({ watch }) => watch(platformAccountProvider).subscription?.email ?? null,
)
