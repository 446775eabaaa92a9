/*
 * Checks which origin each website page is built on, and that a quick login URL is refused unless
 * its origin, form, token and page all match.
 */
import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { PlatformApi } from '../api.ts'
import { recordingService } from '../testing/recording-service.ts'
import { platformConfig } from '../testing/test-platform.ts'
import { quickLoginUrl, websitePage } from './website.ts'

const consoleOrigin = 'https://console.torvane.test'
const changes = { console_origins: [consoleOrigin] }

test('knows the pages of the website', () => {
  const api = new PlatformApi(testDevice(), platformConfig(changes))
  // Account pages prefer the first console origin. The others fall back to the API's origin, as no
  // website origin is configured here.
  expect(websitePage(api, 'register')).toBe(`${consoleOrigin}/zhs/account/register/`)
  expect(websitePage(api, 'protocol')).toBe('https://api.torvane.test/zhs/protocol/')
})

test.each([
  `${consoleOrigin}/#/login?verify=a&redirect=order`,
  `${consoleOrigin}/#/login?verify=&redirect=plan`,
  `${consoleOrigin}/#/login/?verify=a&redirect=plan`,
  `${consoleOrigin}#/login?verify=a&redirect=plan`,
  `${consoleOrigin}/?#/login?verify=a&redirect=plan`,
  `${consoleOrigin}:8443/#/login?verify=a&redirect=plan`,
  'https://me@console.torvane.test/#/login?verify=a&redirect=plan',
  'https://other.test/#/login?verify=a&redirect=plan',
])('does not open %s as the plans', async (url) => {
  const { api } = await recordingService(200, { data: url }, changes)
  // `requireQuickLogin` throws its own `SyntaxError`, but the caller of `api.request` sees the
  // general message.
  await expect(quickLoginUrl(api, 'Bearer x', 'plan')).rejects.toThrow('Unable to contact')
})
