/*
 * Tests the Google sign-in from its notifier down to a simulated service, with a replaced browser
 * opener that plays the person. A helper opens the app and gives each test the login of one page;
 * the tests then steer single service answers, the clock or the key store. They check what the
 * person is told, the session in the app and the devices that the service counts.
 */
import { expect, test, vi } from 'vitest'
import { DeviceError } from '../../../device/device-error.ts'
import { seedEmail } from '../../../service/accounts.ts'
import { Refusal } from '../../../service/programme.ts'
import { signInProgramme } from '../../../service/sign-in/programme.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { platformInviteStoreProvider } from '../sign-in/invite-store.ts'
import { openMachine } from '../testing/open-app.ts'
import { googleLoginProvider } from './login.ts'

const texts = currentAppLocalizations.value
const options = { register: false, termsAccepted: false, inviteCode: '' }
const loginOperation = 'POST passport/app/google/login'

/** A person who selects this account whenever Google's page opens. Without `email`, they ignore that page. */
async function begin(email?: string) {
  const { service, open } = await openMachine()
  const { state, device, account } = await open()
  // Instead of opening a browser, submits the form of the simulated Google page with the `state`
  // from the URL. The request isn't awaited, so `open` doesn't wait for the redirect.
  const opened = vi.spyOn(device.links, 'open').mockImplementation(async (address) => {
    const body = new URLSearchParams({
      state: new URL(address).searchParams.get('state') ?? '',
      email: email ?? '',
    })
    // The app stops listening as soon as it has answered.
    if (email) void fetch(service.pageAt(address)!, { method: 'POST', body }).catch(() => {})
  })
  // The provider is made with `keepAlive: false`; this listener stands in for the page that uses
  // it.
  state.listen(googleLoginProvider(1), () => {})
  return { service, state, account, opened, login: state.notifier(googleLoginProvider(1)) }
}

test('a session that arrives after the person gave up is ended', async () => {
  const { service, account, login } = await begin(seedEmail('google'))
  const answer = service.next(loginOperation).hold()
  const attempt = login.signIn(options)
  await answer.arrived
  const { accounts } = service
  expect(accounts.get(seedEmail('google')).devices).toHaveLength(1)
  // The login request isn't tied to the aborted signal, so the attempt still gets its answer and
  // logs the new device out.
  login.cancel()
  answer.release()
  await attempt
  expect(accounts.get(seedEmail('google')).devices).toEqual([])
  expect([account.state.session, login.state.work, login.state.notice]).toEqual([null, null, null])
})

test('an expired authorization is requested again, but a timeout ends the attempt', async () => {
  const back = await begin(seedEmail('google'))
  // After a 410 the app drops the authorization and waits 2000 ms (2000 << 0) before it opens
  // Google's page again, hence two openings.
  void back.service.next(loginOperation).fail(new Refusal(410, 'CHALLENGE_EXPIRED', 'Expired.'))
  await back.login.signIn(options)
  expect(back.account.state.session).not.toBeNull()
  expect(back.opened).toHaveBeenCalledTimes(2)

  const away = await begin()
  // Time also goes on by itself, so short waits in the flow still end.
  fakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const attempt = away.login.signIn(options)
  // The limit's timer is running by the time the page opens, so the jump of 180 seconds reaches
  // it.
  await expect.poll(() => away.opened.mock.calls).toHaveLength(1)
  vi.advanceTimersByTime(180_000)
  await attempt
  expect(away.account.state.session).toBeNull()
  expect(away.login.state).toMatchObject({
    work: null,
    notice: { message: texts.platformGoogleTimedOut },
  })
})

test('a wrong invitation code is corrected without a new authorization, and registering uses up the code of a link', async () => {
  const { state, account, opened, login } = await begin('newcomer1@mail.example')
  const invitations = state.notifier(platformInviteStoreProvider)
  await invitations.capture(new URL('torvane://invite?code=FRIEND'))
  const onInviteError = vi.fn()
  const registration = { register: true, termsAccepted: true, onInviteError }
  await login.signIn({ ...registration, inviteCode: 'nobody' })
  expect(account.state.session).toBeNull()
  expect(onInviteError).toHaveBeenLastCalledWith('There is no such invitation code.')
  expect(login.state.notice).toBe(null)
  // The authorization of the first attempt was kept, so Google's page isn't opened again. With
  // nothing typed, the code from the link applies.
  await login.signIn({ ...registration, inviteCode: '' })
  expect(account.state.session).not.toBeNull()
  expect(opened).toHaveBeenCalledOnce()
  expect(await invitations.code()).toBeUndefined()
})

test('a session that the machine can’t keep is a failure', async () => {
  const { service, state, account, login } = await begin(seedEmail('google'))
  // Writes of keys with `session` in their name fail; others succeed without storing anything.
  vi.spyOn(state.read(deviceProvider).keys, 'write').mockImplementation(async (key) => {
    if (key.includes('session')) throw new DeviceError('platform', 'The keyring is locked.')
  })
  await login.signIn(options)
  expect(account.state.session).toBeNull()
  expect(login.state.notice).toEqual({ level: 'error', message: 'The keyring is locked.' })
  expect(service.accounts.get(seedEmail('google')).devices).toEqual([])
})

test('a code is said to be sent only when it was: after a wrong one another is sent', async () => {
  const { service, login } = await begin(seedEmail('demo'))
  await login.signIn(options)
  const requests = vi.spyOn(service.use(signInProgramme).codes, 'send')
  await login.sendCode()
  // Within 60 seconds of the last code no request goes out, but the notice still says that a code
  // was sent.
  await login.sendCode()
  expect(requests).toHaveBeenCalledOnce()
  login.setCode('000000')
  // Signing in resets the time of the last code, so the next request goes through without a wait.
  await login.signIn(options)
  await login.sendCode()
  expect(requests).toHaveBeenCalledTimes(2)
  expect(login.state.notice?.message).toBe(texts.platformCodeSent)
})
