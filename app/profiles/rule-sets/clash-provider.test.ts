/*
 * Checks which path and format the core gets for a rule set, and what is reported about its
 * downloaded file.
 */
import { utimesSync } from 'node:fs'
import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { AppPath } from '../../common/machine/app-path.ts'
import { ClashProvider, corePath, definition, fileInfo, path } from './clash-provider.ts'

const provider: ClashProvider = { ...ClashProvider.defaults, id: 7n, label: 'ads', url: '' }
const appPath = new AppPath({ data: '/home', temporary: '/tmp', preferencesFile: '' })
/**
 * The last part is what `fileName` gives for this provider, so it changes with the id or the URL
 * above.
 */
const file = '/home/providers/rules/9c3ee250866fa5f73fec2fc0972be7da'

// The first set alone is neither classical nor already in `mrs`, so the core gets its compiled
// file. The other two are read as they were downloaded.
test.each([
  ['domain', 'yaml', `${file}.mrs`, 'mrs'],
  ['ipcidr', 'mrs', file, 'mrs'],
  ['classical', 'text', file, 'text'],
] as const)('gives the core a %s set in %s', (behavior, format, read, readFormat) => {
  const given = { ...provider, behavior, format }
  expect(corePath(given, appPath)).toBe(read)
  expect(definition(given, read)).toEqual({
    type: 'file',
    path: read,
    behavior,
    format: readFormat,
  })
})

test('knows the size and age of its file', async () => {
  const { files, system } = testDevice()
  const appPath = new AppPath(await system.directories())
  expect(await fileInfo(provider, appPath, files)).toBeNull()

  await files.write(path(provider, appPath), 'payload: []')
  const modified = new Date(2024, 4, 1)
  utimesSync(path(provider, appPath), modified, modified)
  expect(await fileInfo(provider, appPath, files)).toEqual({ size: 11, lastModified: modified })

  // Plain numbers are seconds since 1970 here, so this is one day after that start. A time that
  // early is reported as null, while the size remains.
  utimesSync(path(provider, appPath), 86_400, 86_400)
  expect(await fileInfo(provider, appPath, files)).toEqual({ size: 11, lastModified: null })
})
