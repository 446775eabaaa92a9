/*
 * Checks signing in with Google from the first request to the finished login, against a service
 * started for each test. Operations are called directly, while the consent page is fetched over
 * HTTP, as a browser would do it. The challenge, the code from the redirect and the verifier have
 * to belong together.
 */
import { createHash } from 'node:crypto'
import { expect, onTestFinished, test } from 'vitest'
import document from '../app/platform/config/built-in.json' with { type: 'json' }
import { seedEmail } from './accounts.ts'
import { googleProgramme } from './google.ts'
import { mailProgramme } from './mail.ts'
import type { Asked, SentFields } from './programme.ts'
import { startService } from './service.ts'
import { signInProgramme } from './sign-in.ts'

/**
 * 43 characters is the shortest verifier that PKCE allows.
 */
const code_verifier = 'v'.repeat(43)
const asking = {
  flow: 'login',
  redirect_uri: 'http://127.0.0.1:5000/oauth/google/callback',
  code_challenge: createHash('sha256').update(code_verifier).digest('base64url'),
}

async function open() {
  // Clean-up is registered before the service starts, so whatever was opened is also closed if
  // starting fails.
  const cleanUp = new AsyncDisposableStack()
  onTestFinished(() => cleanUp.disposeAsync())
  const service = await startService(document, cleanUp)
  const ask = (step: 'challenge' | 'login', data: SentFields) =>
    service.use(googleProgramme).operations[`POST passport/app/google/${step}`]({ data } as Asked)
  return { service, ask }
}

test.each([
  [{ redirect_uri: 'https://evil.test/oauth/google/callback' }, 'lead back to the app'],
  [{ code_challenge: 'plain' }, 'not protected'],
  [{ flow: 'register' }, 'Accept the terms'],
])('no sign-in begins with %o', async (changes, message) => {
  // Each row replaces one field of a request that is otherwise valid, so the error can be put down
  // to that field.
  const { ask } = await open()
  expect(() => ask('challenge', { ...asking, ...changes })).toThrow(message)
})

test('a code gives one sign-in, to whoever began it, once the address is verified', async () => {
  const { service, ask } = await open()
  const email = seedEmail('demo')
  const { challenge, authorization_url } = ask('challenge', asking) as Record<string, string>
  const address = service.pageAt(authorization_url!)!
  expect((await fetch(address.replace('S256', 'plain'))).status).toBe(400)
  const body = new URLSearchParams({ state: challenge!, email })
  // The redirect isn't followed, because the code is read from its `location` header.
  const back = await fetch(address, { method: 'POST', body, redirect: 'manual' })
  const code = new URL(back.headers.get('location')!).searchParams.get('code')
  const login = (changes = {}) => ask('login', { challenge, code, code_verifier, ...changes })

  // The order of these steps matters: neither a wrong verifier nor the demand for an e-mail code
  // may use up the sign-in, since the same code has to succeed further down.
  expect(() => login({ code_verifier: 'guessed' })).toThrow('not confirmed')
  expect(login()).toEqual({ requires_email_verification: true, email })
  service.use(signInProgramme).codes.send(email)
  expect(() => login({ email_code: '' })).toThrow('code is wrong')
  const email_code = service.use(mailProgramme).codeFor(email)
  expect(login({ email_code })).toMatchObject({ is_new_user: false })
  // The same code is tried once more after the success, and must now be spent.
  expect(login).toThrow('has expired')
})
