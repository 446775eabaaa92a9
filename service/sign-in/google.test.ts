/*
 * Goes through a Google sign-in as the app does: ask for a challenge, choose an address on the
 * played consent page, and log in with the code that comes back. Wrong input is tried on the way,
 * to show that it doesn't use up the sign-in.
 */
import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { seedEmail } from '../accounts.ts'
import { testService } from '../testing/test-service.ts'
import { mailProgramme } from './mail.ts'

/**
 * The shortest verifier that PKCE allows has 43 characters.
 */
const code_verifier = 'v'.repeat(43)
const asking = {
  flow: 'login',
  redirect_uri: 'http://127.0.0.1:5000/oauth/google/callback',
  code_challenge: createHash('sha256').update(code_verifier).digest('base64url'),
}

test.each([
  [{ redirect_uri: 'https://evil.test/oauth/google/callback' }, 'lead back to the app'],
  [{ code_challenge: 'plain' }, 'not protected'],
  [{ flow: 'register' }, 'Accept the terms'],
])('no sign-in begins with %o', async (changes, message) => {
  const { ask } = await testService()
  const answer = await ask('POST passport/app/google/challenge', { ...asking, ...changes })
  expect(answer.message).toContain(message)
})

test('a code gives one sign-in, to whoever began it, once the address is verified', async () => {
  const { ask, pageAt, use } = await testService()
  const email = seedEmail('demo')
  const { challenge, authorization_url } = (await ask('POST passport/app/google/challenge', asking))
    .data
  const address = pageAt(authorization_url)!
  // The page compares the method with what the app asked for, so a changed link gets no choice of
  // accounts.
  expect((await fetch(address.replace('S256', 'plain'))).status).toBe(400)
  const body = new URLSearchParams({ state: challenge, email })
  // Nothing needs to listen at the app's address: the code is read from the redirect, which is not
  // followed.
  const back = await fetch(address, { method: 'POST', body, redirect: 'manual' })
  const code = new URL(back.headers.get('location')!).searchParams.get('code')
  const login = (changes = {}) =>
    ask('POST passport/app/google/login', { challenge, code, code_verifier, ...changes })

  expect(await login({ code_verifier: 'guessed' })).toMatchObject({ status: 401 })
  // The demo account exists but isn't linked to Google, so its address must be verified first.
  expect((await login()).data).toEqual({ requires_email_verification: true, email })
  await ask('POST passport/comm/sendEmailVerify', { email })
  expect(await login({ email_code: '' })).toMatchObject({ code: 'EMAIL_CODE_INVALID' })
  const email_code = use(mailProgramme).codeFor(email)
  expect((await login({ email_code })).data).toMatchObject({ is_new_user: false })
  expect(await login()).toMatchObject({ status: 410 })
})
