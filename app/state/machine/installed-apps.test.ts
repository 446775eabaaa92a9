/*
 * Exercises packagesProvider on a bare test machine with freshly installed apps. The first test
 * follows listing, icon loading and the removal of duplicates through the device's channel, which
 * it first spies on and then mocks. The second leaves the reload to the notifier itself.
 */
import { resolveObjectURL } from 'node:buffer'
import { extname } from 'node:path'
import { expect, test, vi } from 'vitest'
import { bareMachine } from '../../../host/apps/testing/install.ts'
import { testContainer } from '../testing/test-container.ts'
import { appProvider } from './app-plugin.ts'
import { deviceProvider } from './device.ts'
import { packagesProvider } from './installed-apps.ts'

test('a desktop is no phone, but tells of its apps; each icon is fetched once', async () => {
  const { write, install } = bareMachine()
  install('shop', { Icon: write('shop.svg', '<svg/>') })
  const state = await testContainer()
  expect(state.read(appProvider)).toBeNull()
  const apps = state.notifier(packagesProvider)
  await apps.getPackages()
  expect(apps.state).toMatchObject([{ packageName: 'shop' }])
  expect(await apps.isInstalledAppsPermissionGranted()).toBe(true)
  expect(await apps.getChinaPackageNames()).toBeUndefined()

  const call = vi.spyOn(state.read(deviceProvider).channels, 'call')
  expect(apps.getCachedPackageIcon('shop')).toBeUndefined()
  const decode = async (_: unknown, path: string) => new Blob([], { type: extname(path) })
  const getIcon = () => apps.getPackageIcon('shop', decode)
  // The second call begins before the first has loaded, finds its promise in #icons and shares it,
  // so two requests ask the channel once.
  const icons = await Promise.all([getIcon(), getIcon()])
  // Two undefined results would pass here as well; resolving the URL on the next line rules that
  // out.
  expect(icons).toEqual(Array(2).fill(apps.getCachedPackageIcon('shop')))
  expect(resolveObjectURL(icons[0]!)?.type).toBe('.svg')
  expect(call).toHaveBeenCalledOnce()

  call.mockResolvedValue(JSON.stringify([...apps.state, ...apps.state]))
  await apps.getPackages()
  expect(apps.state, 'a phone may name an app twice').toHaveLength(1)
})

test('an app that is installed while the others are listed joins them', async () => {
  const { install } = bareMachine()
  install('mail')
  const apps = (await testContainer()).notifier(packagesProvider)
  await apps.getPackages()
  install('shop')
  // The test doesn't call getPackages again: the 'packagesChanged' event does so after a debounce,
  // hence the polling.
  await expect.poll(() => apps.state.map(({ label }) => label)).toEqual(['mail', 'shop'])
})
