/*
 * Runs `downloadSubscription` and `managesSubscription` against a recording service that gives one
 * fixed answer to whatever it is asked. The order and paths of the recorded requests show when a
 * download falls back from the session to the address.
 */
import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { PlatformApi } from '../api.ts'
import { recordingService } from '../testing/recording-service.ts'
import { platformConfig } from '../testing/test-platform.ts'
import { downloadSubscription, managesSubscription } from './subscription.ts'

const config = platformConfig({ legacy_origins: ['https://old.torvane.test/'] })
const noLines = 'No available lines. Update your plan or contact support.'

const address = 'https://api.torvane.test/s/token?flag=1'
test('finds a subscription by its address where the service does not know sessions', async () => {
  const { api, sent, file } = await recordingService(404, {})
  const download = downloadSubscription(api, address, file, { userAgent: '', session: 'Bearer x' })
  // `statusCode` is null because the 404 only leads to the second request; when that fails too,
  // `noLines` is called without a refusal.
  await expect(download).rejects.toMatchObject({ message: noLines, statusCode: null })
  expect(sent).toEqual([['GET /api/v1/user/app/subscribe'], ['GET /s/token?flag=1']])
})

test.each([
  [401, true],
  [403, false],
])('a subscription that is refused with %d ends the session: %s', async (status, sessionEnded) => {
  // The body names an ended session in both cases, yet `sessionEnded` also needs status 401, so a
  // 403 leaves the person signed in.
  const { api, file } = await recordingService(status, { code: 'SESSION_INVALID' })
  const download = downloadSubscription(api, address, file, { userAgent: '', session: 'Bearer x' })
  await expect(download).rejects.toMatchObject({
    message: noLines,
    statusCode: status,
    sessionEnded,
  })
})

test.each([
  ['https://api.torvane.test/api/v1/client/subscribe?token=a', true],
  ['https://old.torvane.test/s/a', true],
  ['http://api.torvane.test/s/a', false],
  ['https://api.torvane.test/s/a/b', false],
  ['https://api.torvane.test/s/a#b', false],
  ['https://me@api.torvane.test/s/a', false],
  ['https://other.test/s/a', false],
  ['', false],
])('knows whether %s is a subscription of the service: %s', async (url, manages) => {
  const api = new PlatformApi(testDevice(), config)
  expect(managesSubscription(api, url)).toBe(manages)
  if (!manages) {
    // The empty file path is never used, since the address is checked before the first request.
    await expect(downloadSubscription(api, url, '', { userAgent: '' })).rejects.toThrow('Untrusted')
  }
})
