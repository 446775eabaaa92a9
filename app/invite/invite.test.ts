/*
 * Exercises the invitation notifier without any user interface, by deciding how the service
 * answers the next overview request. Each test begins with `signedIn`, which has already loaded an
 * overview once, so a scripted answer meets the refresh that the test starts itself. The tests
 * then read the notifier's state, and where an account changes or ends also the session, since
 * both depend on the same answer.
 */
import { expect, test } from 'vitest'
import { seedEmail } from '../../service/accounts.ts'
import { Refusal } from '../../service/programme.ts'
import { sessionProvider } from '../account/session/signed-in.ts'
import { openAs } from '../account/testing/open-app.ts'
import { platformInviteProvider } from './invite.ts'

const overview = 'GET user/invite/reward/overview'

async function signedIn() {
  const { service, state, signIn } = await openAs('demo')
  const refresh = () => state.notifier(platformInviteProvider).refresh()
  await refresh()
  return { service, state, signIn, refresh, invite: () => state.read(platformInviteProvider) }
}

test('those who ask together share one answer, and a failure leaves the overview until the next comes', async () => {
  const { service, refresh, invite } = await signedIn()
  // One failure is scripted for two calls. If the second sent a request of its own, it would get a
  // normal answer, and the error could be gone again.
  void service.next(overview).fail()
  await Promise.all([refresh(), refresh()])
  expect(invite()).toMatchObject({ overview: { code: 'FRIEND' }, error: 'The service has failed.' })
  await refresh()
  expect(invite().error).toBeNull()
})

test.each([false, true])(
  'a late answer changes nothing for the next account (the former’s sign-in has ended: %s)',
  async (hasEnded) => {
    const { service, state, signIn, refresh, invite } = await signedIn()
    if (hasEnded) service.accounts.get(seedEmail('demo')).devices = []
    const { arrived, release } = service.next(overview).hold()
    const late = refresh()
    // The request must have reached the service under the first account before the switch,
    // otherwise nothing would be late.
    await arrived
    await signIn('free')
    // Zero invited friends shows that the second account's own overview has loaded, so the release
    // below can't be mistaken for it.
    await expect.poll(() => invite().overview?.stats.invited).toBe(0)
    release()
    await late
    expect(invite()).toMatchObject({ overview: { stats: { invited: 0 } }, error: null })
    // A refusal meant for the former session must not sign out the new one.
    expect(state.read(sessionProvider)).not.toBeNull()
  },
)

test('a sign-in that has ended signs out, and is no failure of the invitations', async () => {
  const { service, state, refresh, invite } = await signedIn()
  void service.next(overview).fail(new Refusal(401, 'SESSION_INVALID', 'Over.'))
  await refresh()
  expect([state.read(sessionProvider), invite()]).toEqual([null, { overview: null, error: null }])
})
