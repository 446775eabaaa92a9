/*
 * Tests authorizeWithGoogle on its two paths: through a browser, which returns to a local HTTP
 * address, and on a phone, where a platform channel returns the credential. Each path has a helper
 * that mocks the service and the device, starts the sign-in and returns the pending outcome, with
 * an AbortController in the part of the person. The tests then send callbacks or answers and check
 * what the outcome becomes.
 */
import { expect, test, vi } from 'vitest'
import { googleChannel } from '../../../device/channels.ts'
import { DeviceError } from '../../../device/device-error.ts'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { platformConfigProvider } from '../../platform/config/load.ts'
import { platformConfig } from '../../platform/testing/test-platform.ts'
import { override } from '../../state/container/container.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { authorizeWithGoogle } from './authorization.ts'

const texts = currentAppLocalizations.value
/**
 * Has the length that is accepted; the last test shows that 63 characters are refused.
 */
const challenge = 'c'.repeat(64)

interface Sent {
  readonly data: Record<string, string>
}

/** Begins a sign-in with Google. `changes` override parameters of the service's authorization URL. */
async function begin(changes: Record<string, string> = {}, origin = 'https://accounts.google.com') {
  const state = await testContainer([override(platformConfigProvider, platformConfig())])
  vi.spyOn(state.read(platformApiProvider), 'request').mockImplementation(
    async (_path, read, request) => {
      // The code under test chooses the redirect address and the code challenge, so the mock
      // copies them into the authorization URL. `changes` are spread last and therefore replace
      // them.
      const { redirect_uri, code_challenge } = (request as Sent).data
      const query = new URLSearchParams({
        state: challenge,
        redirect_uri: String(redirect_uri),
        code_challenge: String(code_challenge),
        code_challenge_method: 'S256',
        ...changes,
      })
      // `read` is the caller's own parser, so the mocked answer still passes through it.
      return read({ challenge, authorization_url: `${origin}/o/oauth2/v2/auth?${query}` })
    },
  )
  // Catches the address instead of opening a browser. It is a promise because the redirect address
  // is known only once the sign-in has got that far.
  const opened = Promise.withResolvers<URL>()
  vi.spyOn(state.read(deviceProvider).links, 'open').mockImplementation(async (address) =>
    opened.resolve(new URL(address)),
  )
  const person = new AbortController()
  const options = { register: false, termsAccepted: false }
  const outcome = authorizeWithGoogle(options, person.signal, state)
  // Keeps a rejection that comes before the test looks at it from counting as unhandled. `outcome`
  // itself still rejects.
  outcome.catch(() => {})
  /** Requests the OAuth callback with the query, as Google's redirect does, and returns the page. */
  const comeBack = async (query: string, path = '') => {
    // Takes the redirect address from the opened URL, as a browser would, and reduces the answer
    // to its status and heading for comparison.
    const address = (await opened.promise).searchParams.get('redirect_uri')
    const answer = await fetch(`${address}${path}?${query}`)
    return [answer.status, /<h1>(.*)<\/h1>/.exec(await answer.text())?.[1]]
  }
  return { outcome, comeBack, opened: opened.promise, person }
}

const invalid = [400, texts.platformGoogleCallbackInvalid]

// Another path, another state, a repeated state, a longer path and a code of 4097 characters each
// get status 400 and leave the sign-in waiting. Only then does the valid callback arrive, and it
// must still succeed.
test('the first valid callback counts, and requests of other programs are ignored', async () => {
  const { outcome, comeBack, opened } = await begin()
  const { origin } = new URL((await opened).searchParams.get('redirect_uri') ?? '')
  expect((await fetch(`${origin}//`)).status).toBe(400)
  expect(await comeBack('state=other&code=x')).toEqual(invalid)
  expect(await comeBack(`state=${challenge}&state=${challenge}&code=x`)).toEqual(invalid)
  expect(await comeBack(`state=${challenge}&code=x`, '/more')).toEqual(invalid)
  expect(await comeBack(`state=${challenge}&code=${'x'.repeat(4097)}`)).toEqual(invalid)
  const received = [200, texts.platformGoogleCallbackReceived]
  expect(await comeBack(`state=${challenge}&code=x`)).toEqual(received)
  expect(await outcome).toMatchObject({ challenge, code: 'x', flow: 'login' })
  // Once a callback has been accepted, the address no longer takes connections, so a second one
  // gets no page at all.
  await expect(comeBack(`state=${challenge}&code=y`)).rejects.toThrow('fetch failed')
})

// At Google, the error parameter decides even though the same query carries a code. In the app,
// the abort ends the sign-in at once.
test('a person cancels, at Google or in the app', async () => {
  const atGoogle = await begin()
  const cancelled = [200, texts.platformGoogleCancelled]
  expect(await atGoogle.comeBack(`state=${challenge}&error=denied&code=x`)).toEqual(cancelled)
  await expect(atGoogle.outcome).rejects.toThrow(texts.platformGoogleCancelled)
  const here = await begin()
  await here.opened
  here.person.abort()
  await expect(here.outcome).rejects.toThrow(texts.platformGoogleCancelled)
  // Unlike after a success, the address still answers here, so a person who consents too late gets
  // a page rather than a failed connection.
  expect(await here.comeBack(`state=${challenge}&code=x`), 'consents all the same').toEqual(invalid)
})

// Each row changes one part of an address that would otherwise be opened: the port, a user name
// before the host, the redirect address or the challenge method. Rows without a third entry keep
// the default origin.
test.each([
  ['elsewhere', {}, 'https://accounts.google.com:8443'],
  ['with another name', {}, 'https://me@accounts.google.com'],
  ['back to another place', { redirect_uri: 'https://other.test' }],
  ['without its protection', { code_challenge_method: 'plain' }],
])('opens no address that leads %s', async (_, changes, origin?: string) => {
  const { outcome } = await begin(changes as Record<string, string>, origin)
  await expect(outcome).rejects.toThrow(texts.platformRequestFailed)
})

/**
 * A complete offer that a phone accepts. The last test breaks one field of it at a time.
 */
const offer = {
  challenge,
  nonce: 'n'.repeat(64),
  server_client_id: '12-ab_c.apps.googleusercontent.com',
}

/** Begins a sign-in on a phone, whose credential manager returns `answer()`. */
async function beginOnPhone(answer: () => unknown, changes: object = {}) {
  const state = await testContainer([override(platformConfigProvider, platformConfig())])
  // Unlike in begin(), the answer skips the caller's parser and stands for the parsed offer.
  // Broken fields therefore have to be caught after the request.
  vi.spyOn(state.read(platformApiProvider), 'request').mockResolvedValue({ ...offer, ...changes })
  const { channels } = state.read(deviceProvider)
  const calls: unknown[] = []
  vi.spyOn(channels, 'has').mockResolvedValue(true)
  vi.spyOn(channels, 'call').mockImplementation(async (channel, method, argument) => {
    if (channel !== googleChannel) throw new DeviceError('platform', '', { code: 'missing' })
    calls.push([method, argument])
    // The call is recorded before it fails, so tests can see that it was made. Its failure must
    // not change the outcome of the sign-in.
    if (method === 'cancel') throw new DeviceError('platform', 'Nothing to cancel')
    return answer()
  })
  const person = new AbortController()
  const outcome = authorizeWithGoogle({ register: true, termsAccepted: true }, person.signal, state)
  return { outcome, calls, person }
}

/**
 * Returns a function, so the rejected promise comes into being only when the phone is asked and
 * not while the table of cases is built.
 */
const refusing = (code: string) => () => Promise.reject(new DeviceError('platform', '', { code }))
const closing = ['cancel', { request_id: challenge }]

// The closing call follows a success as well as an abort, and carries the same request id as the
// authorize call.
test('a phone gives the credential of one of its accounts, unless the person gives up', async () => {
  const { outcome, calls } = await beginOnPhone(() => 'credential')
  const fields = { challenge, credential: 'credential', flow: 'register', accepted_terms: true }
  expect(await outcome).toEqual(fields)
  const { nonce, server_client_id } = offer
  expect(calls).toEqual([
    ['authorize', { request_id: challenge, nonce, server_client_id }],
    closing,
  ])

  const waiting = await beginOnPhone(() => new Promise(() => {}))
  // Waits until the phone has been asked, so that the abort meets a pending request and not one
  // that hasn't been sent.
  await expect.poll(() => waiting.calls).toHaveLength(1)
  waiting.person.abort()
  await expect(waiting.outcome).rejects.toThrow(texts.platformGoogleCancelled)
  expect(waiting.calls.at(-1)).toEqual(closing)
})

// An empty credential and one of 16,385 characters are both refused. Of the two error codes, only
// "cancelled" leads to the message about cancelling; "broken" gives the general one.
test.each([
  ['nothing', () => '', texts.platformRequestFailed],
  ['too much', () => 'x'.repeat(16_385), texts.platformRequestFailed],
  ['a failure', refusing('broken'), texts.platformRequestFailed],
  ['a dismissal', refusing('cancelled'), texts.platformGoogleCancelled],
])('the request is closed when a phone answers with %s', async (_, answer, message) => {
  const { outcome, calls } = await beginOnPhone(answer)
  await expect(outcome).rejects.toThrow(message)
  expect(calls.at(-1)).toEqual(closing)
})

// The third id begins like a valid one and continues after the expected ending, so a check of the
// beginning alone would let it pass. No call at all is expected, not even the closing one.
test.each([
  { challenge: 'c'.repeat(63) },
  { nonce: null },
  { server_client_id: '12-abc.apps.googleusercontent.com.evil.test' },
])('a phone is not asked with %o', async (changes) => {
  const { outcome, calls } = await beginOnPhone(() => 'credential', changes)
  await expect(outcome).rejects.toThrow(texts.platformRequestFailed)
  expect(calls).toEqual([])
})
