/*
 * Tests the state of the registration and reset form without rendering it, against a simulated
 * service. `openForm` prepares the service, opens the app with a captured invitation and waits
 * until the form is ready. The tests then enter values, call the form's actions and compare its
 * state with that of the account, the invitation store and the service. They cover the order of
 * the checks, the life of an invitation, lost answers and the countdown between two codes.
 */
import { expect, test, vi } from 'vitest'
import type { Service } from '../../../../service/service.ts'
import { mailProgramme } from '../../../../service/sign-in/mail.ts'
import { signInProgramme } from '../../../../service/sign-in/programme.ts'
import { fakeTimers } from '../../../../tools/testing/fake-timers.ts'
import { currentAppLocalizations } from '../../../texts/app-localizations.ts'
import { openMachine, password } from '../../testing/open-app.ts'
import { platformInviteStoreProvider } from '../invite-store.ts'
import { firstMistake, noEntries } from './entries.ts'
import { authFormProvider, inviteFromLink } from './form.ts'

const texts = currentAppLocalizations.value
const email = 'ann@home.test'
const secrets = { password: 'a long one', confirmation: 'a long one' }

async function openForm(register: boolean, prepare?: (service: Service) => unknown) {
  const { service, open } = await openMachine()
  // Runs before the app opens, so that the form already loads the changed switches.
  prepare?.(service)
  const { state, account } = await open()
  const invitations = state.notifier(platformInviteStoreProvider)
  // Has to come before the form is built, because the form asks for the stored code once, while it
  // is built.
  await invitations.capture(new URL('torvane://invite?code=FRIEND'))
  state.listen(authFormProvider(1, register), () => {})
  const form = state.notifier(authFormProvider(1, register))
  // Until the options are there, `sendCode` and `submit` return without doing anything.
  // `loadsOptions` starts as true, so this can't pass too early.
  await expect.poll(() => form.state.loadsOptions).toBe(false)
  return { service, account, invitations, form }
}

// The rows also fix the order of the checks. '1234567' differs from the confirmation too, yet the
// password is named first, and the terms are missing in each row but named last. The space after
// the confirmation counts as a difference, while the spaces around the code are accepted.
test.each([
  [{ email: 'ann@home' }, 'email'],
  [{ password: '1234567' }, 'password'],
  [{ confirmation: 'a long one ' }, 'confirmation'],
  [{ code: '12345' }, 'code'],
  [{}, 'terms'],
])('with %o the first mistake is in the %s', (changes, field) => {
  const entries = { ...noEntries, ...secrets, email, code: ' 123456 ', ...changes }
  expect(firstMistake(entries, { code: true, terms: true })?.field).toBe(field)
})

test('the invitation of a link is used up also when another device has to give way', async () => {
  const { service, account, invitations, form } = await openForm(true, ({ use }) => {
    use(signInProgramme).switches.is_email_verify = 0
  })
  let sent: unknown
  // Another device signs in to the new account before the registration is answered, so this one
  // meets the device limit.
  service.news.on('registered', (created, fields) => {
    sent = fields
    service.accounts.signIn(created, {})
  })
  await expect.poll(() => inviteFromLink(form.state)).toBe(true)
  form.enter({ ...secrets, email, terms: true })
  await form.submit()
  // The code was left as the link filled it in, so `typedInvite` is empty and the invitation comes
  // from the store.
  expect(sent).toMatchObject({ invite_code: 'FRIEND', invite_source: 'global' })
  // The account exists although nobody is signed in, so the form shows no error.
  expect(form.state).toMatchObject({ work: null, error: null })
  // Without a session, `submit` doesn't clear the store; `finish` does so once the devices are
  // replaced.
  expect(await invitations.code()).toBe('FRIEND')

  await account.replaceDevices(account.state.loginLimit!.devices.map(({ id }) => id))
  await form.finish()
  expect(await invitations.code()).toBeUndefined()
})

test.for([
  ['the account that was created', true, 'POST passport/app/register'],
  ['the new password', false, 'POST passport/auth/forget'],
] as const)(
  'after a lost answer the next press signs in with %s',
  async ([, register, request]) => {
    const { service, account, form } = await openForm(register, ({ accounts }) => {
      // A reset needs an existing account, while a registration has to find the address unused.
      if (!register) accounts.create(email, password)
    })
    form.enter({ ...secrets, email, terms: true })
    await form.sendCode()
    form.enter({ code: service.use(mailProgramme).codeFor(email) })
    // The service still carries out the request; what gets lost is its answer.
    void service.next(request).lose()
    await form.submit()
    expect(form.state).toMatchObject({ work: null, error: texts.platformRequestFailed })
    // A reset that simply succeeded would return undefined. 'signedIn' shows that the form logged
    // in with the password of the unanswered reset.
    expect(await form.submit()).toBe('signedIn')
    expect([form.state.error, account.state.subscription?.email]).toEqual([null, email])
  },
)

test('after a lost answer, a device may still have to give way to this one', async () => {
  const { service, account, form } = await openForm(true, ({ use }) => {
    use(signInProgramme).switches.is_email_verify = 0
  })
  form.enter({ ...secrets, email, terms: true })
  void service.next('POST passport/app/register').lose()
  await form.submit()
  const created = service.accounts.get(email)
  // Removes the device of the lost registration, so that the phone takes its place and the second
  // attempt meets the limit.
  created.devices = []
  service.accounts.signIn(created, { model: 'Phone' })
  await form.submit()
  expect(account.state).toMatchObject({
    message: null,
    loginLimit: { devices: [{ model: 'Phone' }] },
  })
})

test('another code can be asked for at once after a failure, and else after a minute', async () => {
  const { service, form } = await openForm(false, ({ accounts }) =>
    accounts.create(email, password),
  )
  form.enter({ email })
  void service.next('POST passport/comm/sendEmailVerify').fail()
  await form.sendCode()
  expect(form.state).toMatchObject({ countdown: 0, error: 'The service has failed.' })

  // Replaces the interval alone. The clock that the countdown reads is moved by hand, so ticks and
  // elapsed time can differ.
  fakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  let now = performance.now()
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  await form.sendCode()
  expect(form.state).toMatchObject({ countdown: 60, error: null, success: texts.platformCodeSent })
  const code = service.use(mailProgramme).codeFor(email)
  now += 1000
  vi.advanceTimersByTime(1000)
  await form.sendCode()
  // After one second, both the clock and the previous value give 59. As that is above 0, the
  // second request returned early and the mailed code is still the same.
  expect([form.state.countdown, service.use(mailProgramme).codeFor(email)]).toEqual([59, code])
  // The timers of a hidden page run once a minute.
  now += 60_000
  // One tick after 61 seconds: the clock gives -1, which is less than 58, and the countdown is
  // held at 0.
  vi.advanceTimersByTime(1000)
  expect(form.state.countdown).toBe(0)
})
