/*
 * Gets an authorization code through the browser. A loopback listener starts first, because its
 * address is part of the redirect URI that the service needs for its challenge. The service's
 * answer is checked, its URL is opened, and the code arrives later as a request to the listener.
 * Visits and the main flow share the challenge and a flag for a settled decision, and meet in a
 * promise that holds the code. A refusal ends the flow through the caller's `cancel` instead, and
 * that promise stays pending.
 */
import { sha256 } from '@noble/hashes/sha2.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import type { Visit } from '../../../device/visits.ts'
import { webUriWithoutLogin } from '../../common/addresses/web-uri.ts'
import { minute } from '../../common/date-time.ts'
import { encodeBase64Url } from '../../common/encodings/base64.ts'
import { MessageException } from '../../common/exceptions.ts'
import type { JsonObject } from '../../common/records/json.ts'
import { string } from '../../common/records/kind.ts'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { type GoogleAsking, googleChallenge } from '../../platform/operations/google-sign-in.ts'
import type { Access } from '../../state/container/scope.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { type GoogleCallbackState, googleCallbackPage } from './callback-page.ts'

/**
 * Runs Google's OAuth flow in the browser, which redirects to a loopback server on this machine. Abort the signal when
 * the sign-in is over: who consents later still gets a page that says so.
 */
export async function askInBrowser(
  asking: GoogleAsking,
  cancel: () => void,
  signal: AbortSignal,
  read: Access['read'],
): Promise<JsonObject> {
  const { visits, links } = read(deviceProvider)
  // 32 random bytes give 43 characters: base64 makes 44, of which one is padding.
  const codeVerifier = unpadded(crypto.getRandomValues(new Uint8Array(32)))
  // The hash covers the verifier's text, not its raw bytes, as PKCE's S256 method demands.
  const codeChallenge = unpadded(sha256(utf8ToBytes(codeVerifier)))
  const opened = Promise.withResolvers<string>()
  const authorized = Promise.withResolvers<string>()
  const listening = new AbortController()
  let challenge: string | undefined
  let isOver = false

  const take = async (visit: Visit) => {
    const callback = readCallback(visit, challenge)
    const state = isOver || signal.aborted ? 'invalid' : callback.state
    // An invalid request leaves the flow open, so a stray one can't use up the turn of the real
    // redirect.
    isOver ||= state !== 'invalid'
    // The person's decision counts even if this answer doesn't reach the browser.
    await visits.answer(visit, googleCallbackPage(state)).catch(() => {})
    if (state === 'cancelled') cancel()
    if (state === 'received') authorized.resolve(callback.code)
  }
  const receive = (visit: Visit) => void take(visit)
  // A failure to listen rejects `opened` and so ends the flow; once the address is known, a later
  // rejection changes nothing.
  visits.receive(opened.resolve, receive, listening.signal).catch(opened.reject)
  signal.addEventListener('abort', () => {
    // After a decision the listener closes in the next timer turn. If the person gives up while
    // Google's page is open, it stays for 10 more minutes and answers whatever arrives as invalid.
    const isConsentOpen = challenge !== undefined && !isOver
    setTimeout(() => listening.abort(), isConsentOpen ? lateConsentMs : 0)
  })

  const redirectUri = (await opened.promise) + callbackPath
  const answer = await googleChallenge(
    read(platformApiProvider),
    { ...asking, redirectUri, codeChallenge },
    signal,
  )
  try {
    const asked = readChallenge(answer, { redirectUri, codeChallenge })
    // Must be set before the browser opens, since callbacks count as invalid while it is
    // undefined.
    challenge = asked.challenge
    signal.throwIfAborted()
    await links.open(asked.url)
  } catch (cause) {
    throw new MessageException(currentAppLocalizations.value.platformRequestFailed, { cause })
  }
  return {
    challenge,
    code: await authorized.promise,
    code_verifier: codeVerifier,
  }
}

const lateConsentMs = 10 * minute
const callbackPath = '/oauth/google/callback'

const unpadded = (bytes: Uint8Array): string => encodeBase64Url(bytes).replace(/=+$/, '')

/** Throws unless the authorization URL is Google's, with our redirect URI and code challenge. */
function readChallenge(
  { challenge, authorization_url }: JsonObject,
  sent: { redirectUri: string; codeChallenge: string },
): { challenge: string; url: string } {
  const url = webUriWithoutLogin(string.fromJson(authorization_url ?? null))
  const state = string.fromJson(challenge ?? null)
  const isGoogle =
    url?.origin === 'https://accounts.google.com' && url.pathname === '/o/oauth2/v2/auth'
  const expected = {
    state,
    redirect_uri: sent.redirectUri,
    code_challenge: sent.codeChallenge,
    code_challenge_method: 'S256',
  }
  const isOurs = Object.entries(expected).every(
    ([name, value]) => url?.searchParams.get(name) === value,
  )
  if (isGoogle && isOurs && state.length === 64) return { challenge: state, url: url.href }
  throw new SyntaxError('The service leads somewhere else than to Google')
}

/** Reads the OAuth callback, which is valid only with the service's challenge as its `state`. */
function readCallback(
  { path }: Visit,
  challenge: string | undefined,
): { state: GoogleCallbackState; code: string } {
  // Any program on this machine can send requests here, also with an invalid path.
  const address = URL.parse(path, 'http://127.0.0.1')
  // A repeated parameter counts as absent: `code=a&code=b` yields undefined, which becomes an
  // empty code and makes the callback invalid.
  const only = (name: string) => {
    const [value, ...others] = address?.searchParams.getAll(name) ?? []
    return others.length === 0 ? value : undefined
  }
  const isExpected =
    address?.pathname === callbackPath && challenge !== undefined && only('state') === challenge
  const code = only('code') ?? ''
  // Checked before the code, so a callback with both `error` and `code` is a refusal.
  if (isExpected && only('error') !== undefined) return { state: 'cancelled', code }
  const isCode = code.length >= 1 && code.length <= 4096
  return { state: isExpected && isCode ? 'received' : 'invalid', code }
}
