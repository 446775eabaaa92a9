/*
 * Checks when an e-mail code is accepted, refused or used up, by asking a test service as the app
 * would. `withCode` gives each test its own service and a code that was already sent, so a test
 * only states what it changes.
 */
import { expect, test } from 'vitest'
import { minute } from '../clock.ts'
import { wrongField } from '../programme.ts'
import { testService } from '../testing/test-service.ts'
import { mailProgramme } from './mail.ts'

async function withCode(email: string) {
  const service = await testService()
  await service.ask('POST passport/comm/sendEmailVerify', { email })
  const code = service.use(mailProgramme).codeFor(email.toLowerCase())
  // `changes` comes last and so wins over the valid defaults; `email_code: undefined` takes the
  // code away.
  const send = (operation: string, changes: object = {}) =>
    service.ask(operation, { email, password: 'long enough', email_code: code, ...changes })
  const register = (changes?: object) => send('POST passport/app/register', changes)
  return { ...service, code, send, register }
}

test('a code outlives what is refused for another reason, and gives one account with the free plan', async () => {
  const { register, send, news, accounts, printed, code } = await withCode('Ann@home.test')
  expect(printed).toEqual([expect.stringMatching(`^Mail to ann@home.test: .*${code}`)])
  // `once` refuses the first try only, so that the same code can succeed further down.
  news.once('registering', () => {
    throw wrongField('invite_code', 'INVITE_UNKNOWN', 'Unknown.')
  })
  expect(await register()).toMatchObject({ status: 422, errors: { invite_code: ['Unknown.'] } })
  expect(await register({ password: '1234567' })).toMatchObject({ code: 'PASSWORD_TOO_SHORT' })
  // No code was sent to "ann", so this refusal shows that the address is checked before the code.
  expect(await register({ email: 'ann' })).toMatchObject({ code: 'EMAIL_INVALID' })
  expect(await register()).toMatchObject({ status: 200 })
  expect(accounts.get('ANN@home.test').plan?.name).toBe('Free')
  // Registering has used up the code. It is gone rather than expired, hence "invalid".
  expect(await send('POST passport/auth/forget')).toMatchObject({ code: 'EMAIL_CODE_INVALID' })
})

// The rows stand on both sides of the limits. Four wrong tries leave one of five, and nine minutes
// are within ten; a fifth wrong try, or the tenth minute itself, ends the code.
test.each([
  [4, 9, undefined],
  [5, 0, 'EMAIL_CODE_EXPIRED'],
  [0, 10, 'EMAIL_CODE_EXPIRED'],
])('after %i wrong tries and %i minutes, the refusal is %s', async (tries, minutes, refusal) => {
  const { register, clock } = await withCode('ann@home.test')
  for (let tried = 0; tried < tries; tried++) await register({ email_code: '0' })
  clock.advance(minutes * minute)
  expect((await register()).code).toBe(refusal)
})

test('a reset signs out the devices, and whoever waits for a place with the old password', async () => {
  const email = 'full@torvane.example'
  const { send, ask, accounts } = await withCode(email)
  const { data } = await send('POST passport/app/login', { password: 'torvane' })
  // Sets the default password of `send`, with which the last login below succeeds.
  await send('POST passport/auth/forget')
  expect(accounts.get(email).devices).toEqual([])
  expect(await ask('POST passport/app/replace', data)).toMatchObject({ code: 'TICKET_EXPIRED' })
  expect(await send('POST passport/app/login')).toMatchObject({ status: 200 })
})

test('the switches decide what registering needs', async () => {
  const { register, act, ask } = await withCode('ann@home.test')
  // A switch that the form leaves out is turned off, so this also ends the need for a code.
  await act('setSwitches', { is_captcha: 'on' })
  const told = { is_captcha: 1, is_email_verify: 0 }
  expect((await ask('GET guest/comm/config')).data).toMatchObject(told)
  expect(await register()).toMatchObject({ code: 'CAPTCHA_REQUIRED' })
  await act('setSwitches')
  expect(await register({ email_code: undefined })).toMatchObject({ status: 200 })
})
