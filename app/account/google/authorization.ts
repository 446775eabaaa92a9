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

interface Wish {
  /** Whether the person wants a new account. */
  readonly register: boolean
  readonly termsAccepted: boolean
}

type Reach = Pick<Access, 'read' | 'ready'>

/**
 * Lets the person tell Google that the service may know who they are. Gives what the service needs to
 * sign them in. Aborting means that the person gives up.
 */
export async function authorizeWithGoogle(
  wish: Wish,
  signal: AbortSignal,
  reach: Reach,
): Promise<JsonObject> {
  const texts = currentAppLocalizations.value
  if (wish.register && !wish.termsAccepted) throw new MessageException(texts.platformTermsRequired)
  const run = new AbortController()
  const failed = Promise.withResolvers<never>()
  const cancel = () => failed.reject(new MessageException(texts.platformGoogleCancelled))
  const expire = () => failed.reject(new MessageException(texts.platformGoogleTimedOut))
  const timer = setTimeout(expire, 180_000)
  signal.addEventListener('abort', cancel, { signal: run.signal })
  if (signal.aborted) cancel()
  try {
    return await Promise.race([failed.promise, authorize(wish, cancel, run.signal, reach)])
  } finally {
    clearTimeout(timer)
    run.abort()
  }
}

async function authorize(
  { register, termsAccepted }: Wish,
  cancel: () => void,
  signal: AbortSignal,
  { read, ready }: Reach,
): Promise<JsonObject> {
  const { channels } = read(deviceProvider)
  const api = read(platformApiProvider)
  const asking = {
    installation: await ready(platformInstallationFieldsProvider),
    register,
    termsAccepted,
  }
  const isPhone = await channels.has(googleChannel)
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
