import { utimesSync } from 'node:fs'
import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { testServer } from '../../../host/testing/test-server.ts'
import { type CachedFile, DownloadFolder, getFileStreamV2 } from './download-cache.ts'

const valid: CachedFile = { path: 'valid', isOutdated: false }
const expired: CachedFile = { path: 'expired', isOutdated: true }

test.each([
  { found: valid, downloaded: valid, paths: ['valid'] },
  { found: expired, downloaded: valid, paths: ['expired', 'valid'] },
  { found: undefined, downloaded: valid, paths: ['valid'] },
  { found: 'fails', downloaded: valid, paths: ['valid'] },
  { found: undefined, downloaded: 'fails', paths: [] },
])('cache $found, download $downloaded', async ({ found, downloaded, paths }) => {
  const give = async <T>(file: T | string) => {
    if (typeof file === 'string') throw new Error('offline')
    return file
  }
  const cache = { find: () => give(found), download: () => give(downloaded) }
  const given: string[] = []
  for await (const file of getFileStreamV2(cache, 'https://torvane.test/icon.png', {})) {
    given.push(file.path)
  }
  expect(given).toEqual(paths)
})

test('downloads a file once for all who want it', async () => {
  const asked: (string | undefined)[] = []
  const port = await testServer(({ url }, response) => {
    asked.push(url)
    response.end('picture')
  })
  const { files, http, system } = testDevice()
  const cache = new DownloadFolder(`${(await system.directories()).data}/cache`, files, http)
  const url = `http://127.0.0.1:${port}/icon.png`
  expect(await cache.find(url)).toBeUndefined()
  const [file] = await Promise.all([cache.download(url, {}), cache.download(url, {})])
  expect(asked).toEqual(['/icon.png'])
  expect(await files.readText(file.path)).toBe('picture')
  expect(await cache.find(url)).toEqual({ path: file.path, isOutdated: false })
})

test('makes room for new files by removing the oldest', async () => {
  const port = await testServer((_, response) => response.end())
  const { files, http, system } = testDevice()
  const folder = `${(await system.directories()).data}/cache`
  for (let age = 1; age <= 200; age++) {
    await files.write(`${folder}/${age}`, '')
    utimesSync(`${folder}/${age}`, 1e9 - age, 1e9 - age)
  }
  await new DownloadFolder(folder, files, http).download(`http://127.0.0.1:${port}`, {})
  const kept = await files.list(folder)
  expect(kept).toHaveLength(200)
  expect(kept).not.toContain('200')
})
