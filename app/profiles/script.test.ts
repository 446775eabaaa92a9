/*
 * Checks that saving a script writes its text to a file and changes nothing in the record but the
 * update time.
 */
import { expect, test } from 'vitest'
import { testDevice } from '../../host/testing/test-device.ts'
import { AppPath } from '../common/app-path.ts'
import { content, type Script, save } from './script.ts'

test('keeps the text of a script in its file', async () => {
  const { files, system } = testDevice()
  const appPath = new AppPath(await system.directories())
  const old: Script = { id: 7n, label: 'Mine', lastUpdateTime: new Date(0), url: null, order: 2 }
  // Nothing has been written yet, and a missing file reads as undefined instead of failing.
  expect(await content(old, appPath, files)).toBeUndefined()

  const before = Date.now()
  const saved = await save(old, 'const main = (config) => config', appPath, files)
  expect(await content(saved, appPath, files)).toBe('const main = (config) => config')
  expect(saved).toEqual({ ...old, lastUpdateTime: saved.lastUpdateTime })
  expect(saved.lastUpdateTime.getTime()).toBeGreaterThanOrEqual(before)
})
