/*
 * Runs profile downloads against a local server and looks at what ends up on disk. The path under
 * test goes from the answer to a temporary file, through unpacking and validation, to the
 * profile's own file. The tests check that a success replaces the content and the details taken
 * from headers, and that a failure at any of several steps leaves the old file. In both cases they
 * look for temporary files left behind.
 */
import { rmSync } from 'node:fs'
import type { RequestListener } from 'node:http'
import { deflateSync, gzipSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { testServer } from '../../../host/testing/test-server.ts'
import { encryptSubscription } from '../../../service/lines/subscription-envelope.ts'
import { override } from '../../state/container/container.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { normalProfile, path } from '../profile.ts'
import { update, type Validate } from './profile-download.ts'
import { downloadManagedProvider } from './request.ts'
import { SubscriptionInfo } from './subscription-info.ts'

/**
 * Returning undefined means that no error was found.
 */
const accept: Validate = async () => undefined

/** A profile with the file content "old", whose URL the listener answers. */
async function testProfile(answer: RequestListener) {
  const { read } = await testContainer()
  const { files, system } = read(deviceProvider)
  const url = `http://127.0.0.1:${await testServer(answer)}/sub?token=1`
  const profile = { ...normalProfile({ url }), ageSecretKey: 'AGE-SECRET-KEY-1' }
  const file = path(profile, read(appPathProvider))
  await files.write(file, 'old')
  // Lists the whole temporary directory, so a forgotten download shows up whatever its name is.
  const leftovers = async () => files.list((await system.directories()).temporary)
  return { profile, read, files, content: () => files.readText(file), leftovers, file }
}

test('stores what was downloaded, under the name and with the traffic that it came with', async () => {
  // No header tells of the compression, so it has to be recognised from the content. The encoded
  // file name ends in a space, which the label must lose.
  const { profile, read, files, content, leftovers } = await testProfile((_, response) => {
    response.setHeader('Content-Disposition', `attachment; filename*=UTF-8''Home%20`)
    response.setHeader('Subscription-Userinfo', 'upload=1; download=2; total=3; expire=4')
    response.end(gzipSync('proxies: []'))
  })
  const before = Date.now()
  // The validator sees the text already unpacked, together with the profile's key. It appends to
  // the temporary file, and that addition must reach the stored file, since the copy is made only
  // after validation.
  const updated = await update(
    profile,
    async (temporary, key) => {
      expect(key).toBe('AGE-SECRET-KEY-1')
      await files.write(temporary, `${await files.readText(temporary)} # checked`)
    },
    read,
  )
  expect(await content()).toBe('proxies: [] # checked')
  expect(updated).toEqual({
    ...profile,
    label: 'Home',
    subscriptionInfo: { upload: 1, download: 2, total: 3, expire: 4 },
    lastUpdateDate: updated.lastUpdateDate,
  })
  // The exact time is unknown to the test, so the comparison above takes it from the result and
  // only its lower bound is checked here.
  expect(updated.lastUpdateDate?.getTime()).toBeGreaterThanOrEqual(before)
  expect(await leftovers()).toEqual([])
})

test('keeps the person’s name for a profile, and knows nothing of traffic that isn’t told', async () => {
  const { profile, read } = await testProfile((_, response) => {
    response.setHeader('Content-Disposition', 'attachment; filename=Home')
    response.end(deflateSync('proxies: []'))
  })
  // The profile's own label comes before the file name from the server, and is trimmed. Without a
  // traffic header the defaults apply.
  const mine = await update({ ...profile, label: ' Mine ' }, accept, read)
  expect(mine).toMatchObject({ label: 'Mine', subscriptionInfo: SubscriptionInfo.defaults })
})

// Each case stops at another point: the validator reports an error, the copy finds no source, the
// server answers 403, or one header comes with two different values.
test.each<[string, RequestListener, Validate]>([
  ['it is not valid', (_, response) => response.end('new'), async () => 'Line 1: no proxies'],
  [
    'nothing is left of it',
    (_, response) => response.end('new'),
    async (temporary) => {
      // The validator reports no error here, so the failure has to come from copying a file that
      // is gone.
      rmSync(temporary)
      return undefined
    },
  ],
  ['the server refuses it', (_, response) => response.writeHead(403).end('new'), accept],
  [
    'a header contradicts itself',
    (_, response) => {
      response.setHeader('Subscription-Userinfo', ['total=1', 'total=2'])
      response.end('new')
    },
    accept,
  ],
])('keeps the old content when %s', async (_, answer, validate) => {
  const { profile, read, content, leftovers } = await testProfile(answer)
  // The kind of error does not matter here, only that the caller learns of it and the old file is
  // untouched.
  await expect(update(profile, validate, read)).rejects.toThrow()
  expect(await content()).toBe('old')
  expect(await leftovers()).toEqual([])
})

test('takes a subscription of the service from the service', async () => {
  // The override stands in for the network and writes an encrypted envelope. It may use `read`,
  // which is assigned only by this statement, because it runs later, during `update`.
  const { read } = await testContainer([
    override(downloadManagedProvider, async (_: string, path: string) => {
      const envelope = JSON.stringify(encryptSubscription('proxies: []', 'token'))
      await read(deviceProvider).files.write(path, envelope)
      return { status: 200, headers: [] }
    }),
  ])
  // The URL ends in the same token that encrypted the envelope, and the file is decoded with the
  // URL at hand. The stored file must hold the plain text.
  const profile = normalProfile({ url: 'https://torvane.test/s/token' })
  await update(profile, accept, read)
  const file = path(profile, read(appPathProvider))
  expect(await read(deviceProvider).files.readText(file)).toBe('proxies: []')
})
