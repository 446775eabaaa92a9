import type { JsonObject } from '../../common/records/json.ts'
import { anyObject } from '../../common/records/kind.ts'
import type { PlatformApi } from '../api.ts'
import type { InstallationFields } from '../installation.ts'

export interface GoogleAsking {
  readonly installation: InstallationFields
  readonly termsAccepted: boolean
  /** Whether the person wants a new account. */
  readonly register: boolean
}

/** Begins a sign-in in the browser, which redirects to the given URL at its end. */
export const googleChallenge = (
  api: PlatformApi,
  {
    redirectUri,
    codeChallenge,
    ...challenge
  }: GoogleAsking & { readonly redirectUri: string; readonly codeChallenge: string },
  signal?: AbortSignal,
): Promise<JsonObject> =>
  api.request('passport/app/google/challenge', anyObject.fromJson, {
    data: { ...toData(challenge), redirect_uri: redirectUri, code_challenge: codeChallenge },
    signal,
  })

/** Begins a sign-in with one of the accounts that an Android device knows. */
export const googleAndroidChallenge = (
  api: PlatformApi,
  challenge: GoogleAsking,
  signal?: AbortSignal,
): Promise<JsonObject> =>
  api.request('passport/app/google/challenge', anyObject.fromJson, {
    data: toData(challenge),
    signal,
  })

const toData = ({ installation, register, termsAccepted }: GoogleAsking): JsonObject => ({
  ...installation,
  flow: register ? 'register' : 'login',
  accepted_terms: termsAccepted,
})

export const googleLogin = (
  api: PlatformApi,
  data: JsonObject,
  signal?: AbortSignal,
): Promise<JsonObject> =>
  api.request('passport/app/google/login', anyObject.fromJson, { data, signal })
