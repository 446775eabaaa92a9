/*
 * Obtains proof from Google of who the person is and returns it as fields for the service's login.
 * The outer function checks the terms, then races the work against a cancellation and a time
 * limit, so whichever settles first decides the result. The inner one asks the phone's credential
 * manager where the device has that channel, and the browser elsewhere. Both ways get an internal
 * signal that is aborted once the race is over, whatever its outcome.
 */
import { googleChannel } from '../../../device/channels.ts'
import { MessageException } from '../../common/exceptions.ts'
import type { JsonObject } from '../../common/records/json.ts'
import {
  platformApiProvider,
  platformInstallationFieldsProvider,
} from '../../platform/api-provider.ts'
import { googleAndroidChallenge } from '../../platform/operations/google-sign-in.ts'
import type { Access } from '../../state/container/scope.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { askInBrowser } from './browser.ts'
import { askCredentialManager } from './credential-manager.ts'

interface AuthorizationOptions {
  /** Whether the person wants a new account. */
  readonly register: boolean
  readonly termsAccepted: boolean
}

type StateAccess = Pick<Access, 'read' | 'ready'>

/**
 * Runs Google's authorization, and returns the fields with which the service signs the person in.
 * Abort the signal when the person cancels.
 */
export async function authorizeWithGoogle(
  options: AuthorizationOptions,
  signal: AbortSignal,
  access: StateAccess,
): Promise<JsonObject> {
  const texts = currentAppLocalizations.value
  if (options.register && !options.termsAccepted)
    throw new MessageException(texts.platformTermsRequired)
  // Separate from the caller's signal, because the work must also be told to stop after a success
  // or a timeout, when the caller aborts nothing.
  const run = new AbortController()
  const failed = Promise.withResolvers<never>()
  const cancel = () => failed.reject(new MessageException(texts.platformGoogleCancelled))
  const expire = () => failed.reject(new MessageException(texts.platformGoogleTimedOut))
  const timer = setTimeout(expire, 180_000)
  signal.addEventListener('abort', cancel, { signal: run.signal })
  // A signal that was aborted earlier fires no event, so the listener alone would miss it.
  if (signal.aborted) cancel()
  try {
    return await Promise.race([failed.promise, authorize(options, cancel, run.signal, access)])
  } finally {
    clearTimeout(timer)
    // Also removes the listener from the caller's signal, which may serve several attempts.
    run.abort()
  }
}

async function authorize(
  { register, termsAccepted }: AuthorizationOptions,
  cancel: () => void,
  signal: AbortSignal,
  { read, ready }: StateAccess,
): Promise<JsonObject> {
  const { channels } = read(deviceProvider)
  const api = read(platformApiProvider)
  const asking = {
    installation: await ready(platformInstallationFieldsProvider),
    register,
    termsAccepted,
  }
  const isPhone = await channels.has(googleChannel)
  // `has` takes no signal, so a cancellation during it shows up here, before a challenge is
  // requested.
  signal.throwIfAborted()
  const proof = isPhone
    ? await askCredentialManager(
        await googleAndroidChallenge(api, asking, signal),
        channels,
        signal,
      )
    : await askInBrowser(asking, cancel, signal, read)
  return { ...proof, flow: register ? 'register' : 'login', accepted_terms: termsAccepted }
}
