/*
 * Tests the account's session against a real app and a test service, from signing in to whatever
 * ends it. `openMachine` gives a machine on which `open` starts the app, and a second `open` finds
 * what the first has stored. `register` creates the person at the service, so a test can compare
 * both sides: the account's state here and the list of devices there. The cases cover restarts,
 * changing accounts, lost networks, heartbeats, device limits and damaged storage.
 */
import { expect, test, vi } from 'vitest'
import { DeviceError } from '../../../device/device-error.ts'
import { echoPage, fetchThrough } from '../../../host/core/testing/test-core.ts'
import { linesProgramme } from '../../../service/lines/programme.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { waitTimeoutMs } from '../../../tools/testing/wait-timeout.ts'
import { domainRoutingPatchProvider } from '../../connection/account-answers.ts'
import { Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { groupsProvider } from '../../lines/groups.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { domainRoutingProvider } from '../../options/domain-routing/routes.ts'
import { socks5ChainProvider } from '../../options/exit-chain/chain.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { normalProfile } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { isStartProvider } from '../../state/connection.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { platformLineKeysProvider, platformLinesProvider } from '../plan/lines.ts'
import { platformLoginStoreProvider } from '../sign-in/password/login-store.ts'
import { openMachine, password, register } from '../testing/open-app.ts'
import { error, signedOut } from './state.ts'
import { accountKeys } from './token-keys.ts'

const texts = currentAppLocalizations.value
const [ann, bob] = ['ann@home.test', 'bob@home.test'] as const

test('a person signs in and connects, today and tomorrow, until they sign out', async () => {
  const { service, open } = await openMachine()
  const theirs = register(service, ann)
  const first = await open()
  // Without an account there is no profile to connect with, so the start is declined with `false`
  // and doesn't throw.
  expect(await first.setup.setRunning(true), 'without an account').toBe(false)
  await first.account.login(ann, password)
  expect(first.account.state).toMatchObject({ step: null, message: null })
  expect(first.state.read(currentProfileProvider)?.label).toBe('Premium')

  // The next start has no login of its own; it connects with the session and the profile that the
  // first one kept.
  const { state, account, setup, port } = await open()
  expect(await setup.setRunning(true)).toBe(true)
  const page = await echoPage()
  const ask = () => fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`)
  // The page answers with the request that it received, which proves that the traffic went through
  // the port.
  expect(await ask()).toBe('GET / ')

  const own = normalProfile({ label: 'Own' })
  // A profile that didn't come from the account. Signing out must remove the plan's profile and
  // leave this one.
  state.notifier(profilesProvider).put(own)
  await account.logout()
  expect(account.state).toEqual(signedOut)
  expect(state.read(isStartProvider)).toBe(false)
  // The port itself has to be closed; a refused connection shows that nothing listens there any
  // more.
  await expect(ask()).rejects.toThrow('ECONNREFUSED')
  expect(state.read(profilesProvider).map(({ label }) => label)).toEqual(['Own'])
  // Signing out must also reach the service, or the device would go on counting there.
  expect(theirs.devices).toEqual([])
  expect((await open()).account.state).toEqual(signedOut)
})

test('signing out keeps only the remembered logins and the settings of the account', async () => {
  const { service, open } = await openMachine()
  register(service, ann)
  const { state, account, device } = await open()
  const { notifier } = state
  await account.login(ann, password)
  // This step and the next three fill the entries that signing in alone leaves empty. The
  // comparison before signing out demands a value for each key, so a key added to `accountKeys`
  // fails here until the test stores something under it.
  await notifier(platformLoginStoreProvider).record({ email: ann, password })
  await notifier(domainRoutingProvider).save(ann, new Map([['home.test', 'direct']]))
  await notifier(socks5ChainProvider).save(ann, Socks5ChainConfig.defaults)
  await notifier(proxiesActionProvider).changeProxy('Lines', 'Tokyo 1')

  const keys = Object.entries(accountKeys('torvane-production'))
  const findKept = async () => {
    const found: string[] = []
    for (const [name, key] of keys) {
      // Some keys are fixed strings, others are functions that make a separate key for each e-mail
      // address.
      const text = await device.keys.read(typeof key === 'string' ? key : key(ann))
      if (text !== undefined) found.push(name)
    }
    return found
  }
  expect(await findKept()).toEqual(keys.map(([name]) => name))
  await account.logout()
  // These three are meant for the person's return; session, profile ids and line keys are gone.
  expect(await findKept()).toEqual(['logins', 'domainRoutes', 'socks5Chain'])
  expect(state.read(platformLinesProvider)).toBeNull()
})

test('another account sees nothing of the one before, which finds everything again', async () => {
  const { service, open } = await openMachine()
  const theirs = register(service, ann)
  register(service, bob)
  const { state, account } = await open()
  const routes = new Map([['home.test', 'direct']] as const)
  // What the account makes visible: whose plan it is, which routes apply, and how many profiles
  // exist.
  const seen = () => [
    account.state.subscription?.email,
    state.read(domainRoutingPatchProvider),
    state.read(profilesProvider).length,
  ]
  await account.login(ann, password)
  await state.notifier(domainRoutingProvider).save(ann, routes)
  expect(seen()).toEqual([ann, routes, 1])

  // Signs in without signing out first. The former session has to be ended at the service too, so
  // its device disappears there.
  await account.login(bob, password)
  expect(theirs.devices).toEqual([])
  // The routes are loaded again for the new address, so reading them at once could still show the
  // former ones.
  await state.ready(domainRoutingProvider)
  expect(seen()).toEqual([bob, new Map(), 1])
  // A save that names the former account, as from a page left open, must be rejected and not end
  // up with the person who is signed in now.
  const late = state.notifier(domainRoutingProvider).save(ann, routes)
  await expect(late).rejects.toThrow('Another account')

  await account.login(ann, password)
  await state.ready(domainRoutingProvider)
  // The routes were kept under their own address, so they are back after the other account's turn.
  expect(seen()).toEqual([ann, routes, 1])
})

test('a start without a network keeps the sign-in, and goes on with it later', async () => {
  const { service, open, setOnline } = await openMachine()
  register(service, ann)
  await (await open()).account.login(ann, password)
  // Cut off before the next start, so that this start has to manage with what is stored.
  setOnline(false)
  const { state, account, setup } = await open()
  // A failed request leaves a message but doesn't sign the person out; only an answer from the
  // service may end a session.
  expect(account.state).toMatchObject({ step: null, message: texts.platformRequestFailed })
  expect(state.read(profilesProvider)).toHaveLength(1)
  // The stored profile alone isn't enough to connect while the service can't be reached.
  expect(await setup.setRunning(true)).toBe(false)

  setOnline(true)
  await account.refresh()
  expect(account.state.message).toBeNull()
  expect(await setup.setRunning(true)).toBe(true)
})

test('what failed without a network is made up for by the next heartbeat, and any other failure tried once more', async () => {
  // Replaces the interval timers and nothing else. The test moves the heartbeat's clock by hand,
  // while requests and their answers take real time.
  fakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const { service, open } = await openMachine()
  register(service, ann)
  const { account, device } = await open()
  await account.login(ann, password)
  // Each heartbeat goes through `ask`, so its settled calls tell how many beats were answered and
  // how many failed.
  const ask = vi.spyOn(account, 'ask')
  const beat = async (times: number, outcome: 'fulfilled' | 'rejected') => {
    // Forgets earlier calls, so that only beats from here on count.
    ask.mockClear()
    await vi.waitFor(() => {
      // Each attempt of `waitFor` moves the clock by one more interval, since the answer to a beat
      // takes real time and one step may not be enough.
      vi.advanceTimersByTime(3000)
      const ended = ask.mock.settledResults.filter(({ type }) => type === outcome)
      expect(ended.length).toBeGreaterThanOrEqual(times)
    }, waitTimeoutMs)
  }
  /** Waits for this number of heartbeats, and for the refresh that they may start. */
  const pass = async (...beats: Parameters<typeof beat>) => {
    await beat(...beats)
    await vi.waitFor(() => expect(account.state.step).toBeNull(), waitTimeoutMs)
    return account.state.message
  }
  const network = vi.spyOn(device.http, 'request')
  network.mockRejectedValue(new DeviceError('http', 'No network'))
  await account.refresh()
  // A beat that fails itself starts no refresh, so the message of the failed one is still there.
  expect(await pass(1, 'rejected')).toBe(texts.platformRequestFailed)
  network.mockRestore()
  // The first answered beat finds the message and refreshes the account, which clears it.
  expect(await pass(1, 'fulfilled')).toBeNull()
  // Needed for the second half: the beat that started the refresh has used up the retry, and a
  // beat that finds no failure grants it again.
  await beat(1, 'fulfilled')

  const refresh = vi.spyOn(account, 'refresh')
  // Two failures are lined up, one for the refresh by hand and one for the heartbeat's retry.
  for (let time = 0; time < 2; time++) void service.next('GET user/app/subscribe').fail()
  await account.refresh()
  // Holds back the retry's request for the plan, so the account stays busy during the following
  // beats. They must neither start another refresh nor take the unfinished one for a success.
  const slow = service.next('GET user/getSubscribe').hold()
  await beat(3, 'fulfilled')
  slow.release()
  // Three more beats find the failure of the retry and leave it alone, because the retry has been
  // spent.
  expect(await pass(3, 'fulfilled')).toBe(texts.platformConfigUnavailable)
  // One call by hand and one by the heartbeat. A third would mean that it keeps on trying although
  // the service answers.
  expect(refresh).toHaveBeenCalledTimes(2)
})

test('a session that the service has ended ends here within seconds', async () => {
  fakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const { service, open } = await openMachine()
  const theirs = register(service, ann)
  const { state, account, setup } = await open()
  await account.login(ann, password)
  await setup.setRunning(true)
  // Removing the device at the service ends its session there, without the app being told.
  theirs.devices = []
  // One interval is enough: the next heartbeat brings the answer that the session is over.
  vi.advanceTimersByTime(3000)
  await vi.waitFor(() => expect(account.state.session).toBeNull(), waitTimeoutMs)
  expect(error(account.state, texts)).toBe(texts.platformSessionInvalid)
  // Waited for separately, as the profiles may be removed a moment after the session is cleared.
  await vi.waitFor(() => expect(state.read(profilesProvider)).toEqual([]), waitTimeoutMs)
  expect(state.read(isStartProvider)).toBe(false)
})

test('a person chooses which device gives way when they are signed in on too many', async () => {
  const { service, open } = await openMachine()
  const theirs = register(service, ann)
  theirs.deviceLimit = 1
  // Takes up the single place, so the sign-in below goes over the limit.
  service.accounts.signIn(theirs, { installation_id: 'phone' })
  const { account } = await open()
  await account.login(ann, password)
  const { loginLimit } = account.state
  // Apart from the offer to choose a device the state is that of a signed-out person: no session
  // may exist before the choice.
  expect(account.state).toEqual({ ...signedOut, loginLimit })
  account.cancelReplacement()
  expect(account.state).toEqual(signedOut)

  await account.login(ann, password)
  // An empty choice frees no place, so it must not begin a sign-in or show an error.
  await account.replaceDevices([])
  expect(account.state, 'one has to go').toMatchObject({ session: null, step: null, message: null })
  await account.replaceDevices(account.state.loginLimit?.devices.map(({ id }) => id) ?? [])
  expect(account.state).toMatchObject({ loginLimit: null, subscription: { email: ann } })
  // The device of this machine has taken the place of the other one.
  expect(theirs.devices).toHaveLength(1)
})

test('a failed or aborted sign-in doesn’t count against the device limit', async () => {
  const { service, open } = await openMachine()
  const theirs = register(service, ann)
  const { account, device } = await open()
  await account.login(ann, 'wrong')
  expect(account.state.message).toBe('The e-mail address or the password is wrong.')

  // The service accepts the sign-in, but the token can't be stored. The app must then give the
  // session back, or a device that nobody uses would take up a place.
  vi.spyOn(device.keys, 'write').mockRejectedValueOnce(new Error('The disk is full'))
  await account.login(ann, password)
  expect(account.state).toEqual({ ...signedOut, message: 'Error: The disk is full' })
  expect(theirs.devices).toEqual([])

  const signIn = service.accounts.signIn.bind(service.accounts)
  // Signs out at the worst moment, when the request has reached the service and its answer is
  // still to come. The service then registers a device that the app no longer wants and has to
  // remove.
  vi.spyOn(service.accounts, 'signIn').mockImplementationOnce((...asked) => {
    void account.logout()
    return signIn(...asked)
  })
  await account.login(ann, password)
  expect(account.state).toEqual(signedOut)
  expect(theirs.devices).toEqual([])
})

test('a stored session token that can’t be a header counts as ended', async () => {
  const { open } = await openMachine()
  // This start serves only to reach the machine's key store.
  const { device } = await open()
  const { session } = accountKeys('torvane-production')
  // A line break isn't allowed in the value of an HTTP header, so no request can be made with this
  // token.
  await device.keys.write(session, 'Bearer a\nb')
  const { account, device: later } = await open()
  expect(account.state).toEqual({ ...signedOut, code: 'SESSION_INVALID' })
  // The token is also deleted; otherwise each later start would stumble over it again.
  expect(await later.keys.read(session)).toBeUndefined()
})

test('a line that got another name is still the one that the person chose', async () => {
  const { service, open } = await openMachine()
  register(service, ann)
  const { state, account } = await open()
  await account.login(ann, password)
  // The groups arrive some time after signing in, and a line can't be chosen before they are
  // there.
  await vi.waitFor(() => expect(state.read(groupsProvider)).not.toEqual([]), waitTimeoutMs)
  await state.notifier(proxiesActionProvider).changeProxy('Lines', 'Singapore 1')
  // Found by its key, which stays the same. Only the name changes, and the choice has to follow
  // the key.
  const line = service.use(linesProgramme).lines.find(({ key }) => key === 'singapore-1')
  line!.name = 'Lion City'
  await account.refresh()
  const selected = () => state.read(currentProfileProvider)?.selectedMap.get('Lines')
  // `renewAccount` starts the restoring of renamed lines without waiting for it, so the selection
  // may change after `refresh` has ended.
  await vi.waitFor(() => expect(selected()).toBe('Lion City'), waitTimeoutMs)
})

test('a damaged key of one selected line doesn’t affect the others', async () => {
  const { service, open } = await openMachine()
  register(service, ann)
  const first = await open()
  await first.account.login(ann, password)
  const id = first.state.read(currentProfileProvider)?.id as bigint
  // Keeps line keys by profile id and then by group. Both numbers 5 are damage, one in place of a
  // whole profile's entry and one in place of a single key; the entry for `Lines` beside them is
  // intact.
  const notes = `{"1": 5, "${id}": {"Other": 5, "Lines": "singapore-1"}}`
  await first.device.keys.write(accountKeys('torvane-production').lineKeys, notes)
  const { state } = await open()
  // The surviving key `singapore-1` is translated into the name that the line has in the
  // catalogue.
  expect(state.notifier(platformLineKeysProvider).lineName(id, 'Lines')).toBe('Singapore 1')
})

test('neither a clock that is set back nor a damaged note keeps a person from their lines', async () => {
  const { service, open } = await openMachine()
  register(service, ann)
  const first = await open()
  await first.account.login(ann, password)
  // Sets the clock back by 600,000 milliseconds, which is ten minutes, so the last update seems to
  // lie in the future.
  fakeTimers({ now: Date.now() - 600_000, toFake: ['Date'] })
  await first.account.refresh()
  vi.useRealTimers()
  expect(first.account.state.message).toBeNull()

  const { profileIds } = accountKeys('torvane-production')
  const ids = await first.device.keys.read(profileIds)
  // Cuts off the opening bracket of the stored list and puts a new one with a bad entry in front:
  // `[x]` becomes `["damaged", x]`.
  await first.device.keys.write(profileIds, `["damaged", ${ids?.slice(1)}`)
  service.accounts.get(ann).plan = undefined
  const { state, account } = await open()
  await account.logout()
  // Signing out finds the profile by its stored id. If the bad entry spoiled the whole list, the
  // profile would stay behind.
  expect(state.read(profilesProvider)).toEqual([])
})
