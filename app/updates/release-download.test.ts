import { hash } from 'node:crypto'
import { expect, test } from 'vitest'
import { testServer } from '../../host/testing/test-server.ts'
import { ReleaseNotVerifiedException } from '../common/exceptions.ts'
import { override } from '../state/container/container.ts'
import { appPathProvider, deviceProvider } from '../state/device.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { clearUpdateDownloads, downloadVerifiedRelease } from './release-download.ts'
import { releaseAssetName, releaseFeedProvider } from './release-feed.ts'

const fileName = releaseAssetName('v1.2.0', 'android-arm64-v8a.apk')
const published = hash('sha256', 'the package')

/** Where releases are published with these checksums. */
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
