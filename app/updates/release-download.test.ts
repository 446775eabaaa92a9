import { hash } from 'node:crypto'
import { expect, test, vi } from 'vitest'
import { testDevice } from '../../host/testing/test-device.ts'
import { testServer } from '../../host/testing/test-server.ts'
import { ReleaseNotVerifiedException, SystemDownloadException } from '../common/exceptions.ts'
import { override } from '../state/container/container.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { versionProvider } from '../state/machine/facts.ts'
import { testContainer } from '../state/testing/test-container.ts'
import type { PlatformUpdate } from './platform-update.ts'
import { clearUpdateDownloads, downloadVerifiedRelease } from './release-download.ts'
import { releaseAssetName, releaseFeedProvider } from './release-feed.ts'

const fileName = releaseAssetName('v1.2.0', 'android-arm64-v8a.apk')
const published = hash('sha256', 'the package')

/** A release feed that publishes these checksums. */
async function withChecksums(checksums: string) {
  const port = await testServer(({ url = '' }, response) => {
    const file = decodeURIComponent(url).replace('/v1.2.0/', '')
    const content = { SHA256SUMS: checksums, [fileName]: 'the package' }[file]
    response.writeHead(content === undefined ? 404 : 200).end(content)
  })
  const downloads = `http://127.0.0.1:${port}`
  const feed = { latestRelease: '', latestPage: '', downloads }
  const { read } = await testContainer([override(releaseFeedProvider, feed)])
  const directory = read(appPathProvider).updateDirPath
  const download = (name = fileName) =>
    downloadVerifiedRelease({ directory, fileName: name, tagName: 'v1.2.0' }, read)
  return { read, directory, download }
}

test.each([
  `${'0'.repeat(64)}  other.apk\r\n${published.toUpperCase()} *${fileName}\r\n`,
  `${published}  ./${fileName}`,
])('gives a package that has its published checksum', async (checksums) => {
  const { read, directory, download } = await withChecksums(checksums)
  const path = await download()
  const { files } = read(deviceProvider)
  expect(path).toBe(`${directory}/Torvane VPN-1.2.0-android-arm64-v8a.apk`)
  expect(await files.readText(path)).toBe('the package')
  await clearUpdateDownloads(read)
  expect(await files.stat(directory)).toBeUndefined()
})

test.each([
  ['another checksum', `${'0'.repeat(64)}  ${fileName}`, fileName],
  ['no checksum', `${published}  other.apk`, fileName],
  ['a name that leads elsewhere', `${published}  ../config.yaml`, '../config.yaml'],
  ['a name that is none', `${published}  ..`, '..'],
])('never gives a package with %s', async (_, checksums, name) => {
  const { download } = await withChecksums(checksums)
  await expect(download(name)).rejects.toThrow(ReleaseNotVerifiedException)
})

test('a phone lets its system download, and checks what has come all the same', async () => {
  const device = testDevice()
  const states: object[] = [
    { status: 2, received: 4, total: 11 },
    { status: 8, received: 11, total: 11 },
    { status: 16, reason: 1006 },
  ]
  const call = vi.fn(async (_channel: string, method: string, asked?: unknown) => {
    if (method === 'queryDownload') return states.shift()
    if (method === 'enqueueDownload')
      await device.files.write((asked as { path: string }).path, 'the package')
    return 7
  })
  const phone = { ...device, channels: { ...device.channels, call } }
  const { read } = await testContainer([
    override(deviceProvider, phone),
    override(versionProvider, 34),
  ])
  const platformUpdate = {
    sha256: published,
    downloadUrl: 'https://home.test/a.apk',
  } as PlatformUpdate
  const onProgress = vi.fn()
  const { data: directory } = await device.system.directories()
  const download = () =>
    downloadVerifiedRelease({ directory, fileName, tagName: '', platformUpdate, onProgress }, read)
  expect(await download()).toBe(`${directory}/${fileName}`)
  expect(onProgress.mock.calls).toEqual([
    [4, 11],
    [11, 11],
  ])
  await expect(download()).rejects.toEqual(new SystemDownloadException(1006))
  await clearUpdateDownloads(read)
  expect(call.mock.lastCall?.[1]).toBe('clearDownloads')
})
