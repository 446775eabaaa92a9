/*
 * Checks that `appProvider` gives null on the plain test machine, and an `App` once the device has
 * version 34 and a channel whose answers come from a table. The calls are counted to show that
 * icons are cached.
 */
import { expect, test, vi } from 'vitest'
import { testDevice } from '../../host/testing/test-device.ts'
import { App, appProvider } from './app-plugin.ts'
import { override } from './container/container.ts'
import { deviceProvider } from './device.ts'
import { versionProvider } from './machine.ts'
import { testContainer } from './testing/test-container.ts'

const shop = {
  packageName: 'shop',
  label: 'Shop',
  system: false,
  internet: true,
  lastUpdateTime: 1,
}

test('a phone tells of its apps; any other machine has none to tell of', async () => {
  expect((await testContainer()).read(appProvider)).toBeNull()

  const device = testDevice()
  // The package is listed twice and expected once. A method without an entry answers undefined, as
  // `getChinaPackageNames` does below.
  const answers: Record<string, unknown> = {
    getPackages: JSON.stringify([shop, shop]),
    getPackageIcon: `${(await device.system.directories()).data}/icon.png`,
  }
  await device.files.write(String(answers.getPackageIcon), 'picture')
  const call = vi.fn(async (_channel: string, method: string) => answers[method])
  const phone = { ...device, channels: { ...device.channels, call } }
  const state = await testContainer([
    override(deviceProvider, phone),
    override(versionProvider, 34),
  ])
  const app = state.read(appProvider) as App
  expect(await app.getPackages()).toEqual([shop])
  expect(await app.getChinaPackageNames()).toBeUndefined()

  expect(app.getCachedPackageIcon('shop')).toBeUndefined()
  // Both requests start before either has an answer, yet they must share one call and one blob
  // address.
  const icons = await Promise.all([app.getPackageIcon('shop'), app.getPackageIcon('shop')])
  expect(icons).toEqual(Array(2).fill(app.getCachedPackageIcon('shop')))
  expect(icons[0]).toMatch(/^blob:/)
  expect(call.mock.calls.filter(([, method]) => method === 'getPackageIcon')).toHaveLength(1)
})
