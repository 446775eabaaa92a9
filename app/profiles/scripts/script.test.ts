/*
 * Checks the file side of scripts: save writes the text and returns a record with a new time, and
 * update does the same with text fetched from the script's URL. A local test server stands in for
 * the remote one.
 */
import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { testServer } from '../../../host/testing/test-server.ts'
import { AppPath } from '../../common/machine/app-path.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { content, type Script, save, update } from './script.ts'

test('keeps the text of a script in its file', async () => {
  const { files, system } = testDevice()
  const appPath = new AppPath(await system.directories())
  const old: Script = { id: 7n, label: 'Mine', lastUpdateTime: new Date(0), url: null, order: 2 }
  expect(await content(old, appPath, files)).toBeUndefined()

  // Taken before saving, as a lower bound for the new time; two readings may fall within the same
  // millisecond.
  const before = Date.now()
  const saved = await save(old, 'const main = (config) => config', appPath, files)
  expect(await content(saved, appPath, files)).toBe('const main = (config) => config')
  expect(saved).toEqual({ ...old, lastUpdateTime: saved.lastUpdateTime })
  expect(saved.lastUpdateTime.getTime()).toBeGreaterThanOrEqual(before)
})

test('downloads the text of a script anew', async () => {
  const { read } = await testContainer()
  const url = `http://127.0.0.1:${await testServer((_, response) => response.end('// new'))}`
  const script: Script = { id: 7n, label: 'Mine', lastUpdateTime: new Date(0), url, order: null }
  // The returned record is ignored here, since only the file's text is checked.
  await update(script, read)
  expect(await content(script, read(appPathProvider), read(deviceProvider).files)).toBe('// new')
})
