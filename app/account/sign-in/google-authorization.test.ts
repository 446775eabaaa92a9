/*
 * Runs the Google authorization with a faked platform service and a faked browser, while the
 * answers travel as real HTTP requests to the redirect address that the code under test chose.
 * `begin` starts one authorization and returns its outcome, the opened address and the means to
 * answer or to abort. An answer waits for the address to be opened, because the place to send it
 * is read from there.
 */
import { expect, test, vi } from 'vitest'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { platformConfigProvider } from '../../platform/config/load.ts'
import { platformConfig } from '../../platform/testing/test-platform.ts'
import { override } from '../../state/container/container.ts'
import { deviceProvider } from '../../state/device.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { authorizeWithGoogle } from './google-authorization.ts'

const texts = currentAppLocalizations.value
/**
 * Serves both as the challenge that the service returns and as the `state` in its address, so an
 * answer has to repeat it to be accepted.
 */
const challenge = 'c'.repeat(64)

interface Sent {
  readonly data: Record<string, string>
}

/** Somebody who signs in with Google, whose service asks for it with these differences. */
async function begin(changes: Record<string, string> = {}, origin = 'https://accounts.google.com') {
  const state = await testContainer([override(platformConfigProvider, platformConfig())])
  vi.spyOn(state.read(platformApiProvider), 'request').mockImplementation(
    async (_path, read, request) => {
      const { redirect_uri, code_challenge } = (request as Sent).data
      // The redirect address and code challenge of the request are echoed, as an honest service
      // would do. `changes` is spread last so that a test can replace any one of these values.
      const query = new URLSearchParams({
        state: challenge,
        redirect_uri: String(redirect_uri),
        code_challenge: String(code_challenge),
        code_challenge_method: 'S256',
        ...changes,
      })
      return read({ challenge, authorization_url: `${origin}/o/oauth2/v2/auth?${query}` })
    },
  )
  const opened = Promise.withResolvers<URL>()
  vi.spyOn(state.read(deviceProvider).links, 'open').mockImplementation(async (address) =>
    opened.resolve(new URL(address)),
  )
  const person = new AbortController()
  const wish = { register: false, termsAccepted: false }
  const outcome = authorizeWithGoogle(wish, person.signal, state)
  // Marks a rejection as handled, since a test may look at the outcome only later and Vitest
  // reports unhandled rejections as errors. The returned promise still rejects.
  outcome.catch(() => {})
  /** What the browser shows that comes back with the query. */
  const comeBack = async (query: string, path = '') => {
    const address = (await opened.promise).searchParams.get('redirect_uri')
    const answer = await fetch(`${address}${path}?${query}`)
    return [answer.status, /<h1>(.*)<\/h1>/.exec(await answer.text())?.[1]]
  }
  return { outcome, comeBack, opened: opened.promise, person }
}

const invalid = [400, texts.platformGoogleCallbackInvalid]

test('the first answer of Google counts, and nothing that others send', async () => {
  const { outcome, comeBack, opened } = await begin()
  const { origin } = new URL((await opened).searchParams.get('redirect_uri') ?? '')
  // The path `//` is no valid URL when resolved against a base address, yet the listener has to
  // answer it with 400 and go on.
  expect((await fetch(`${origin}//`)).status).toBe(400)
  expect(await comeBack('state=other&code=x')).toEqual(invalid)
  expect(await comeBack(`state=${challenge}&state=${challenge}&code=x`)).toEqual(invalid)
  expect(await comeBack(`state=${challenge}&code=x`, '/more')).toEqual(invalid)
  expect(await comeBack(`state=${challenge}&code=${'x'.repeat(4097)}`)).toEqual(invalid)
  const received = [200, texts.platformGoogleCallbackReceived]
  expect(await comeBack(`state=${challenge}&code=x`)).toEqual(received)
  expect(await outcome).toMatchObject({ challenge, code: 'x', flow: 'login' })
  // After the accepted answer nothing listens at the address, so a second one fails to connect
  // instead of getting a page.
  await expect(comeBack(`state=${challenge}&code=y`)).rejects.toThrow('fetch failed')
})

test('a person changes their mind, at Google or here', async () => {
  const atGoogle = await begin()
  const cancelled = [200, texts.platformGoogleCancelled]
  // The error decides even though a code comes with it.
  expect(await atGoogle.comeBack(`state=${challenge}&error=denied&code=x`)).toEqual(cancelled)
  await expect(atGoogle.outcome).rejects.toThrow(texts.platformGoogleCancelled)
  const here = await begin()
  // Aborting only after the address was opened tests the wait for an answer, not the request
  // before it.
  await here.opened
  here.person.abort()
  await expect(here.outcome).rejects.toThrow(texts.platformGoogleCancelled)
})

test.each([
  ['elsewhere', {}, 'https://accounts.google.com:8443'],
  ['with another name', {}, 'https://me@accounts.google.com'],
  ['back to another place', { redirect_uri: 'https://other.test' }],
  ['without its protection', { code_challenge_method: 'plain' }],
])('opens no address that leads %s', async (_, changes, origin?: string) => {
  // Rows without an origin pass undefined, which makes the default origin apply, so that only the
  // changed parameter can be the cause of the refusal.
  const { outcome } = await begin(changes as Record<string, string>, origin)
  await expect(outcome).rejects.toThrow(texts.platformRequestFailed)
})
