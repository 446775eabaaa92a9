import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { slowServer, testServer } from '../../host/testing/test-server.ts'
import { watchWarnings } from '../common/log/testing/watch-warnings.ts'
import { ProxyGroup } from '../core/custom/proxy-group.ts'
import { connectionControlProvider } from '../state/connection.ts'
import { override } from '../state/container/container.ts'
import { coreHandlerProvider } from '../state/core.ts'
import { databaseProvider } from '../state/machine/database.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { containerWithCore } from '../state/testing/container-with-core.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { accountProfileIdProvider } from './account-answers.ts'
import { proxyGroupsTable } from './custom/proxy-groups-table.ts'
import { normalProfile, type Profile } from './profile.ts'
import { profilesProvider } from './profiles.ts'
import { profilesActionProvider } from './profiles-action.ts'
import { queryProfiles } from './profiles-table.ts'

afterEach(() => vi.restoreAllMocks())

const content = 'proxies: [{ name: Tokyo, type: socks5, server: 127.0.0.1, port: 1 }]'

/** An app with these profiles, the first of which is in use. */
async function open(...profiles: Profile[]) {
  const connection = { applyProfileDebounce: vi.fn(), setRunning: vi.fn(async () => true) }
  const state = await containerWithCore([override(connectionControlProvider, connection)])
  // Waits for the pending writes, since they run one after another.
  onTestFinished(() => state.notifier(profilesProvider).rewriteCustom(async () => undefined))
  const actions = state.notifier(profilesActionProvider)
  for (const profile of profiles) actions.putProfile(profile)
  const { files } = state.read(deviceProvider)
  return {
    ...connection,
    state,
    actions,
    current: () => state.read(currentProfileIdProvider),
    stored: () => state.read(databaseProvider).get(queryProfiles()),
    fileOf: ({ id }: Profile) =>
      files.readText(state.read(appPathProvider).getProfilePath(`${id}`)),
  }
}

test('renews a profile, keeps what the person changes meanwhile, and applies it again', async () => {
  const { url, next } = await slowServer()
  const profile = normalProfile({ label: 'Home', url })
  const { state, actions, stored, fileOf, applyProfileDebounce } = await open(profile)
  const updated = actions.updateProfile(profile)
  const answer = await next()
  state.notifier(profilesProvider).put({ ...profile, label: 'Mine' })
  answer.setHeader('subscription-userinfo', 'total=5').end(content)
  await updated
  await expect
    .poll(stored)
    .toMatchObject([
      { label: 'Mine', lastUpdateDate: expect.any(Date), subscriptionInfo: { total: 5 } },
    ])
  expect(await fileOf(profile)).toBe(content)
  expect(applyProfileDebounce).toHaveBeenCalledOnce()
})

test('stores nothing of a profile that was deleted while it was downloaded', async () => {
  const { url, next } = await slowServer()
  const profile = normalProfile({ url })
  const { actions, stored, fileOf } = await open(profile)
  const updated = actions.updateProfile(profile)
  const answer = await next()
  await actions.deleteProfile(profile.id)
  answer.end(content)
  await updated
  await expect.poll(stored).toEqual([])
  expect(await fileOf(profile)).toBeUndefined()
})

test('ends with the content of the last address, whichever answers first', async () => {
  const [before, after] = [await slowServer(), await slowServer()]
  const profile = normalProfile({ label: 'Home', url: before.url })
  const { actions, stored, fileOf } = await open(profile)
  const first = actions.updateProfile(profile)
  const late = await before.next()
  const second = actions.updateProfile({ ...profile, url: after.url })
  ;(await after.next()).end(content)
  await second
  late.end('proxies: []')
  ;(await after.next()).end(content)
  await first
  expect(await fileOf(profile)).toBe(content)
  await expect.poll(stored).toMatchObject([{ url: after.url }])
})

test('applies a custom profile again that draws on an updated one by its name', async () => {
  const port = await testServer((_, response) => response.end(content))
  const profile = normalProfile({ label: 'Home', url: `http://127.0.0.1:${port}` })
  const custom: Profile = { ...normalProfile({ label: 'Mine' }), type: 'custom' }
  const { state, actions, applyProfileDebounce } = await open(custom, profile)
  const group = {
    ...ProxyGroup.defaults,
    profileId: custom.id,
    name: 'Auto',
    type: 'URLTest',
  } as const
  await actions.updateProfile(profile)
  expect(applyProfileDebounce).not.toHaveBeenCalled()
  await proxyGroupsTable.put(state.read(databaseProvider), [{ ...group, id: 1n, use: ['Home'] }])
  await actions.updateProfile(profile)
  expect(applyProfileDebounce.mock.calls).toEqual([[{ force: true }]])
})

test('chooses another profile in place of a deleted one, and stops after the last', async () => {
  const [first, second] = [normalProfile({ label: 'One' }), normalProfile({ label: 'Two' })]
  const { state, actions, current, setRunning } = await open(first, second)
  expect(current()).toBe(first.id)
  const forget = vi.spyOn(state.read(coreHandlerProvider), 'clearEffect')
  forget.mockRejectedValue(new Error('Busy'))
  await actions.deleteProfile(first.id)
  expect(current()).toBe(second.id)
  expect(setRunning).not.toHaveBeenCalled()
  await actions.deleteProfile(second.id)
  expect(current()).toBeNull()
  expect(setRunning.mock.calls).toEqual([[false]])
  expect(forget.mock.calls).toEqual([[first.id], [second.id]])
})

const hour = 60 * 60 * 1000

test.each<[string, Partial<Profile>, boolean]>([
  ['was never updated', {}, true],
  ['has grown old', { lastUpdateDate: new Date(Date.now() - 25 * hour) }, true],
  ['is new', { lastUpdateDate: new Date(Date.now() - 23 * hour) }, false],
  ['is to be left alone', { autoUpdate: false }, false],
  ['is a file', { type: 'file' }, false],
])('updates the account’s profile by itself when it %s: %s', async (_, fields, isUpdated) => {
  const [own, other] = [
    normalProfile({ url: 'http://own.test' }),
    normalProfile({ url: 'http://other.test' }),
  ]
  const state = await testContainer([
    override(accountProfileIdProvider, own.id),
    override(profilesProvider, [other, { ...own, ...fields }]),
  ])
  const actions = state.notifier(profilesActionProvider)
  const update = vi.spyOn(actions, 'updateProfile').mockRejectedValue(new Error('No network'))
  const warnings = watchWarnings()
  await actions.autoUpdateProfiles()
  expect(update.mock.calls.map(([{ id }]) => id)).toEqual(isUpdated ? [own.id] : [])
  expect(warnings).toHaveLength(isUpdated ? 1 : 0)
})
