import { expect, test } from 'vitest'
import type { KeyStore } from '../../device/key-store.ts'
import { testDevice } from '../../host/testing/test-device.ts'
import type { App } from '../state/machine/app-plugin.ts'
import { migratePlatformCredential, platformCredentialKey } from './credentials.ts'
import { platformDeviceProfile } from './device-profile.ts'
import { loadPlatformInstallation } from './installation.ts'

test('an installation stays the same until its identity is damaged', async () => {
  const { keys } = testDevice()
  const app = { getDeviceFingerprint: async () => 'fingerprint' } as App
  const first = await loadPlatformInstallation(keys, app)
  expect(first.deviceFingerprint).toBe('fingerprint')
  expect(await loadPlatformInstallation(keys, null)).toEqual({ ...first, deviceFingerprint: null })

  await keys.write('pebbo.platform.installation.id', first.installationId.toUpperCase())
  const second = await loadPlatformInstallation(keys, null)
  expect(second.installationId).toMatch(/^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/)
  expect(second.installationKey).toMatch(/^[\da-f]{64}$/)
  expect(second.installationKey).not.toBe(first.installationKey)
})

test('a device that does not tell its fingerprint has none', async () => {
  const app = { getDeviceFingerprint: () => Promise.reject(new Error('Too late')) }
  const { deviceFingerprint } = await loadPlatformInstallation(
    testDevice().keys,
    app as unknown as App,
  )
  expect(deviceFingerprint).toBeNull()
})

const facts = { sdkLevel: 35, isTelevision: false, systemVersion: 'Android 15' }
test.each([
  ['Acme', 'One', 'Acme One'],
  ['', 'One', 'One'],
  ['', ' ', 'android'],
  ['', 'x'.repeat(130), 'x'.repeat(120)],
])('shows a device by %j and %j', (manufacturer, model, shown) => {
  const profile = platformDeviceProfile(
    { ...facts, manufacturer, model },
    { version: '', buildNumber: '' },
  )
  expect(profile).toEqual({
    platform: 'android',
    model: shown,
    os_version: 'Android 15',
    app_version: '1.0.0',
  })
})

const readAll = (keys: KeyStore, names: string[]) =>
  Promise.all(names.map((name) => keys.read(name)))

test('a secret moves to its new key once, with what belongs to it', async () => {
  const { keys } = testDevice()
  const [old, older] = ['https://b.test', 'https://a.test'].map((origin) =>
    platformCredentialKey('session', origin, 1),
  ) as [string, string]
  const key = platformCredentialKey('session', 'torvane-test')
  expect(key).toMatch(/^pebbo\.platform\.session\.v2\.[\da-f]{64}$/)
  const names = [key, `${key}.profiles`, old, `${old}.profiles`, older]

  await keys.write(`${old}.profiles`, '[1]')
  await keys.write(older, 'token')
  await migratePlatformCredential([key, old, older], keys, key, ['.profiles'])
  expect(await readAll(keys, names)).toEqual(['token', undefined, undefined, undefined, undefined])

  await keys.remove(key)
  await keys.write(older, 'again')
  await migratePlatformCredential([older], keys, key)
  expect(await keys.read(key), 'after the person signed out').toBeUndefined()
})

test('a secret that is there already stays', async () => {
  const { keys } = testDevice()
  await keys.write('new', 'newer token')
  await keys.write('old', 'token')
  await keys.write('old.profiles', '[1]')
  await migratePlatformCredential(['old'], keys, 'new', ['.profiles'])
  expect(await readAll(keys, ['new', 'new.profiles', 'old', 'old.profiles'])).toEqual([
    'newer token',
    undefined,
    undefined,
    undefined,
  ])
})
