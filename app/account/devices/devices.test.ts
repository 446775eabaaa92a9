/*
 * Tests the device list against a simulated service whose requests can be held, failed and
 * released, so each test decides in which order the answers arrive. Every test starts from
 * signIn() and then compares the list's state with what the service was told. The cases are
 * overlapping loads and removals, failures, a change of session and a change of plan.
 */
import { expect, test } from 'vitest'
import { seedEmail, seedPassword, signOut } from '../../../service/accounts.ts'
import { givePlan, plans } from '../../../service/plans.ts'
import { openAs } from '../testing/open-app.ts'
import { platformDevicesProvider } from './devices.ts'

/**
 * Waits for a loaded list before it takes the first two ids. `ids` reads the state anew on each
 * call, so it also shows later changes.
 */
async function signIn() {
  const { service, state, account } = await openAs('demo')
  const list = state.notifier(platformDevicesProvider)
  await list.refresh()
  const [laptop, phone] = list.state.summary!.devices.map(({ id }) => id) as [bigint, bigint]
  const ids = () => list.state.summary?.devices.map(({ id }) => id)
  return { service, state, account, list, laptop, phone, ids }
}

// The load is sent first but answered last. By then revoke() has started a reload, which drops the
// older request, so its late answer must not overwrite the list.
test('a load that began before a removal neither ends it nor brings the device back', async () => {
  const { service, list, laptop, phone, ids } = await signIn()
  const removing = service.next('POST user/devices/revoke').hold()
  const stale = service.next('GET user/devices').hold()
  const loaded = list.refresh()
  await stale.arrived
  const removal = list.revoke(laptop)
  // Turned down without a request, because removingId still holds the laptop.
  expect(await list.revoke(phone)).toBe('failed')
  removing.release()
  expect(await removal).toBe('removed')
  expect(list.state).toMatchObject({ removingId: null, summary: { used: 2 } })
  stale.release()
  await Promise.all([loaded, list.refresh()])
  expect(ids()).not.toContain(laptop)

  // The reverse order: a load that ends during a removal must leave removingId alone.
  const slow = service.next('POST user/devices/revoke').hold()
  const next = list.revoke(phone)
  await list.refresh()
  expect(list.state.removingId).toBe(phone)
  slow.release()
  await next
})

test('a refused removal, an already removed device and a failed load each show their own message', async () => {
  const { service, list, laptop, ids } = await signIn()
  void service.next('POST user/devices/revoke').fail()
  expect(await list.revoke(laptop)).toBe('failed')
  const removalError = 'The service has failed.'
  expect(list.state).toMatchObject({ removingId: null, error: null, removalError })

  // Starting a load clears the removal's message, and a failed load keeps the former summary, so
  // the laptop is still listed.
  void service.next('GET user/devices').fail()
  await list.refresh()
  expect(list.state).toMatchObject({ error: removalError, removalError: null, loading: false })
  expect(ids()).toContain(laptop)

  // The service no longer knows the laptop's session, but the list does. That counts as "gone" and
  // drops the device without a message. revoke() doesn't wait for the reload it starts, hence the
  // poll.
  signOut(service.accounts.get(seedEmail('demo')), [Number(laptop)])
  expect(await list.revoke(laptop)).toBe('gone')
  await expect.poll(() => list.state).toMatchObject({ error: null, summary: { used: 2 } })
})

// The removal is sent in one session and answered in the next. It must report "failed" and leave
// the new session's list to load by itself.
test('each session has its own list', async () => {
  const { service, state, account, list, laptop } = await signIn()
  const late = service.next('POST user/devices/revoke').hold()
  const removal = list.revoke(laptop)
  await late.arrived
  await account.login(seedEmail('unlimited'), seedPassword)
  late.release()
  expect(await removal).toBe('failed')
  await expect.poll(() => state.read(platformDevicesProvider).summary?.unlimited).toBe(true)

  service.accounts.get(seedEmail('unlimited')).devices = []
  await state.notifier(platformDevicesProvider).refresh()
  expect([account.state.session, state.read(platformDevicesProvider).summary]).toEqual([null, null])
})

// Only the account is refreshed here; the list has to notice the new plan id and reload on its
// own.
test('a new plan shows how many devices it allows', async () => {
  const { service, account, list } = await signIn()
  expect(list.state.summary).toMatchObject({ unlimited: false, limit: 4 })
  givePlan(service.accounts.get(seedEmail('demo')), plans.ultimate, service.clock.now(), null)
  await account.refresh()
  await expect.poll(() => list.state.summary?.unlimited).toBe(true)
})
