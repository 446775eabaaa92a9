/*
 * Runs `getFileStreamV2` on a fake cache and collects the paths in the order they are yielded.
 * Each row sets what the lookup and the download bring.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type CachedFile, getFileStreamV2 } from './download-cache.ts'

afterEach(() => {
  vi.restoreAllMocks()
})

const valid: CachedFile = { path: 'valid', validUntil: Number.POSITIVE_INFINITY }
const expired: CachedFile = { path: 'expired', validUntil: 0 }

// A valid file ends the stream, or its path would appear twice. An expired one is still given
// before the fresh one. Failures yield nothing and don't reach the loop.
test.each([
  { found: valid, downloaded: valid, paths: ['valid'] },
  { found: expired, downloaded: valid, paths: ['expired', 'valid'] },
  { found: undefined, downloaded: valid, paths: ['valid'] },
  { found: 'fails', downloaded: valid, paths: ['valid'] },
  { found: undefined, downloaded: 'fails', paths: [] },
])('cache $found, download $downloaded', async ({ found, downloaded, paths }) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const give = async <T>(file: T | string) => {
    // A text in a row makes the promise reject.
    if (typeof file === 'string') throw new Error('offline')
    return file
  }
  const cache = { find: () => give(found), download: () => give(downloaded) }
  const given: string[] = []
  for await (const file of getFileStreamV2(cache, 'https://torvane.test/icon.png')) {
    given.push(file.path)
  }
  expect(given).toEqual(paths)
})
