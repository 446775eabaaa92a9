import type { RequestListener } from 'node:http'
import { expect, test } from 'vitest'
import { testServer } from '../../host/testing/test-server.ts'
import type { JsonObject } from '../common/records/json.ts'
import { override } from '../state/container/container.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { testContainer } from '../state/testing/test-container.ts'
import {
  checkForUpdate,
  latestRelease,
  type ReleaseService,
  releaseServiceProvider,
} from './check-for-update.ts'
import { releaseFeedProvider } from './release-feed.ts'

const installed = override(packageInfoProvider, { version: '1.2.0', buildNumber: '7' })

/** An app whose service offers a release for this machine. `changes` override its fields. */
async function withService(changes: JsonObject | null, answer: JsonObject = {}) {
  const release = {
    channel: 'stable',
    version: '1.2.0',
    build_number: 8,
    release_notes: '- Faster',
    filename: 'torvane.appimage',
    sha256: 'ab'.repeat(32),
    download_url: 'https://torvane.test/torvane.appimage',
    ...changes,
  }
  const service: ReleaseService = {
    checkUpdate: async ({ platform, arch, packageType }) => ({
      release: changes && { platform, arch, package_type: packageType, ...release },
      ...answer,
    }),
  }
  return (await testContainer([installed, override(releaseServiceProvider, service)])).read
}

/** An app without a service, with a public release feed that the listener answers. */
async function withFeed(answer: RequestListener) {
  const feed = `http://127.0.0.1:${await testServer(answer)}`
  const addresses = { latestRelease: `${feed}/api`, latestPage: `${feed}/latest`, downloads: feed }
  return (await testContainer([installed, override(releaseFeedProvider, addresses)])).read
}

test('finds what the service offers', async () => {
  const read = await withService({ arch: 'universal' }, { force_update: true })
  expect(await checkForUpdate(read)).toMatchObject({
    tagName: '1.2.0+8',
    body: '- Faster',
    platformUpdate: { filename: 'torvane.appimage', forced: true },
  })
})

test.each([
  ['the installed build', { build_number: 7 }],
  ['an older version', { version: '1.1.9', build_number: 9 }],
  ['nothing', null],
])('does not offer %s', async (_, changes) => {
  expect(await checkForUpdate(await withService(changes))).toBeUndefined()
})

const wrongTarget = 'Update target does not match this build'
const unsound = 'Invalid platform update metadata'
test.each([
  [{ arch: 'mips' }, wrongTarget],
  [{ channel: 'beta' }, wrongTarget],
  [{ version: '1.2' }, unsound],
  [{ build_number: -1 }, unsound],
  [{ filename: '../torvane' }, unsound],
  [{ sha256: 'AB'.repeat(32) }, unsound],
  [{ download_url: 'http://torvane.test/torvane' }, unsound],
  [{ download_url: 'https://me@torvane.test/torvane' }, unsound],
  [{ sha256: null }, 'sha256: expected a text'],
])('refuses a release with %j', async (changes, message) => {
  await expect(checkForUpdate(await withService(changes))).rejects.toThrow(message)
})

test.each([
  ['v1.2.1', true],
  ['1.2.1', true],
  ['v1.2.0', false],
])('without a service, finds the release %s in the public feed: %s', async (tag, isNewer) => {
  const read = await withFeed((_, response) => response.end(JSON.stringify({ tag_name: tag })))
  expect(await checkForUpdate(read)).toEqual(isNewer ? { tagName: tag, body: null } : undefined)
})

test('finds the tag of the latest release by its page when the feed does not answer', async () => {
  const lead =
    (location: string): RequestListener =>
    ({ url }, response) =>
      url === '/latest'
        ? response.writeHead(302, { location }).end()
        : response.writeHead(403).end()
  const release = await latestRelease(await withFeed(lead('/client/releases/tag/v1.3.0%2B9')))
  expect(release).toEqual({ tagName: 'v1.3.0+9', body: null })
  const elsewhere = latestRelease(await withFeed(lead('/client/releases')))
  await expect(elsewhere).rejects.toThrow('No release tag in the redirect')
})
