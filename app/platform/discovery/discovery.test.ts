/*
 * Exercises discovery against test hosts that serve encrypted and signed documents, one host for
 * each source. All calls within a test share the files and key store of one device, so a document
 * accepted earlier limits what later calls accept. Tests change the array of answers to simulate a
 * service that moves on.
 */
import type { RequestListener } from 'node:http'
import { afterEach, expect, test, vi } from 'vitest'
import { Publisher } from '../../../service/testing/publisher.ts'
import { AppPath } from '../../common/machine/app-path.ts'
import { deviceWithHosts } from '../testing/test-hosts.ts'
import { platformConfig, publisher } from '../testing/test-platform.ts'
import { PlatformDiscovery } from './discovery.ts'

afterEach(() => {
  vi.useRealTimers()
})

const unavailable = 'Trusted platform discovery requires a refresh'
const hour = 3_600_000
/**
 * Fixed once, so that repeated calls of `payload` with the same arguments serialise to the same
 * bytes and get the same digest.
 */
const expiresAt = new Date(Date.now() + hour).toISOString()

const payload = (version: number, changes: object = {}) => ({
  platform_id: 'torvane-test',
  version,
  expires_at: expiresAt,
  api_origins: [`https://api-${version}.test`],
  ...changes,
})
const document = (...content: Parameters<typeof payload>) =>
  publisher.publish(publisher.encrypt(payload(...content)))

type Answer = string | RequestListener

/** Creates an app with one discovery source for each answer. The test may replace the answers later. */
async function open(...answers: Answer[]) {
  const hosts = answers.map((_, index): [string, RequestListener] => [
    `source-${index}.test`,
    (request, response) => {
      // Looked up at each request, so that an answer replaced in the array is served from then on.
      const answer = answers[index] as Answer
      if (typeof answer === 'string') response.end(answer)
      else answer(request, response)
    },
  ])
  const device = await deviceWithHosts(Object.fromEntries(hosts))
  const appPath = new AppPath(await device.system.directories())
  const sources = hosts.map(([host]) => `https://${host}/start.json`)
  const discovery = { ...publisher.trust.discovery, sources }
  const config = platformConfig({ discovery })
  return {
    answers,
    discovery: new PlatformDiscovery(device, appPath, config),
    loseCache: () => device.files.remove(appPath.platformDiscoveryPath),
  }
}

test('takes the newest document of all sources, and keeps it', async () => {
  const { discovery, answers, loseCache } = await open(document(5), document(7), 'gone')
  expect(await discovery.loadCached()).toBeUndefined()
  const newest = { version: 7, origins: ['https://api-7.test'] }
  expect(await discovery.refresh()).toMatchObject(newest)
  // All sources now offer 6, which the floor of 7 refuses, so the cached document stays in use.
  answers.fill(document(6))
  expect(await discovery.refresh()).toMatchObject(newest)
  expect(await discovery.loadCached()).toMatchObject(newest)

  // The floor lies in the key store and survives, which tells a lost document from one that never
  // existed.
  await loseCache()
  await expect(discovery.loadCached()).rejects.toThrow(unavailable)
  await expect(discovery.refresh(), 'with an older one').rejects.toThrow(unavailable)
  answers[2] = document(7, { api_origins: ['https://other.test'] })
  await expect(discovery.refresh(), 'with another one').rejects.toThrow(unavailable)
  // The same payload as before matches the version and digest of the floor, so it may restore the
  // cache.
  answers[2] = document(7)
  expect(await discovery.refresh()).toMatchObject(newest)
})

test('trusts no source when two of them differ', async () => {
  const { discovery } = await open(document(7), document(7, { more: 1 }))
  await expect(discovery.refresh()).rejects.toThrow(unavailable)
  // The conflict is found before anything is stored, so neither a file nor a floor exists.
  expect(await discovery.loadCached()).toBeUndefined()
})

test('needs a newer document once the one it has is outdated', async () => {
  const { discovery, answers } = await open(document(7))
  await discovery.refresh()
  // Only the date is faked, two hours ahead and thus past the expiry; real timers keep the
  // requests running.
  vi.useFakeTimers({ now: Date.now() + 2 * hour, toFake: ['Date'] })
  await expect(discovery.loadCached()).rejects.toThrow(unavailable)
  await expect(discovery.refresh()).rejects.toThrow(unavailable)
  // The shared `expiresAt` is already over by the faked date, so this expiry counts from there.
  answers[0] = document(8, { expires_at: new Date(Date.now() + hour).toISOString() })
  expect(await discovery.refresh()).toMatchObject({ version: 8 })
})

// The last two answers carry a valid document, so only their status can be the reason for the
// refusal.
test.each<[string, Answer]>([
  ['that is signed by a stranger', new Publisher().publish(publisher.encrypt(payload(7)))],
  ['for another platform', document(7, { platform_id: 'other' })],
  ['without origins', document(7, { api_origins: [] })],
  ['that has no end', document(7, { expires_at: null })],
  ['that is too long', document(7, { more: 'x'.repeat(65_536) })],
  [
    'that lies elsewhere',
    (_, response) => response.writeHead(301, { location: '/other' }).end(document(7)),
  ],
  ['that is only a part', (_, response) => response.writeHead(206).end(document(7))],
])('trusts no document %s', async (_, answer) => {
  const { discovery } = await open(answer)
  await expect(discovery.refresh()).rejects.toThrow(unavailable)
})

test('waits six seconds for sources that never answer', async () => {
  // Each is resolved when its request arrives; the response is never ended.
  const asked = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  const silent = asked.map(
    ({ resolve }) =>
      () =>
        resolve(),
  )
  const { discovery } = await open(...silent, document(7))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const refresh = discovery.refresh()
  expect(discovery.refresh()).toBe(refresh)
  await Promise.all(asked.map(({ promise }) => promise))
  // The two silent hosts form the first pair. Their requests have arrived, so their timeouts run
  // out here, and the next round asks the third source.
  vi.advanceTimersByTime(6000)
  expect(await refresh).toMatchObject({ version: 7 })
})

test('without sources there is nothing to discover', async () => {
  const { discovery } = await open()
  expect(await discovery.refresh()).toBeUndefined()
})
