import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { isAgeEncrypted } from '../encodings/age-file.ts'
import { AppPath } from './app-path.ts'

test('names the places of profiles, providers and downloads', () => {
  const places = { data: '/home', temporary: '/tmp', preferencesFile: '/home/preferences.json' }
  const appPath = new AppPath(places)
  expect(appPath.getProfilePath('42')).toBe('/home/profiles/42.yaml')
  expect(appPath.getProviderDirPath(42n, 'rules')).toBe('/home/profiles/providers/42/rules')
  expect(appPath.getProviderCachePath('ads.mrs')).toBe('/home/providers/rules/ads.mrs')
  expect(appPath.updateDirPath).toBe('/home/update')
  expect(new AppPath({ ...places, downloads: '/downloads' }).updateDirPath).toBe(
    '/downloads/update',
  )
  expect(appPath.tempFilePath()).toMatch(/^\/tmp\/temp\d{16}[a-z]{8}$/)
  expect(appPath.tempFilePath()).not.toBe(appPath.tempFilePath())
})

test('makes the directories of the providers of a profile', async () => {
  const { files, system } = testDevice()
  const appPath = new AppPath(await system.directories())
  await appPath.ensureProviderDirs(files, 42n)
  await appPath.ensureProviderDirs(files, 42n)
  expect(await files.list(`${appPath.getProvidersRootPath()}/42`)).toEqual(['proxies', 'rules'])
})

test.each([
  ['-----BEGIN AGE ENCRYPTED FILE-----\nYWdl', true],
  ['-----BEGIN AGE ENCRYPTED FILE', false],
  ['proxies: []                                ', false],
])('%j is encrypted: %s', async (content, encrypted) => {
  const { files, system } = testDevice()
  const path = `${(await system.directories()).data}/profile.yaml`
  await files.write(path, content)
  expect(await isAgeEncrypted(files, path)).toBe(encrypted)
})
