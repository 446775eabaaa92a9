/*
 * Checks which settings an update sends to the core, and which changes call for a new
 * configuration instead.
 */
import { expect, test } from 'vitest'
import { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import type { CoreOptions } from './setup-params.ts'
import { toUpdateParams, UpdateParams, withoutUpdateParams } from './update-params.ts'

const settings = PatchClashConfig.defaults
const options: CoreOptions = {
  testUrl: 'https://test',
  skipCertVerify: false,
  delayTestTimeout: 5000,
  mitmCapture: false,
}

test('an update leaves to the profile what the person leaves to it', () => {
  const config = {
    ...settings,
    ipv6: true,
    generalOverrideKeys: new Set(['tcpConcurrent'] as const),
  }
  const update = UpdateParams.toJson(toUpdateParams(config, ['me:secret'], options))
  // The default false is sent because its key is overridden; only null leaves a setting unchanged.
  expect(update).toMatchObject({ 'mixed-port': 7890, 'tcp-concurrent': false })
  // This key is not overridden, so it becomes null and, being optional, is left out.
  expect(update).not.toHaveProperty('ipv6')
})

test('another mode needs no new configuration, another tunnel does', () => {
  const patch = withoutUpdateParams(settings)
  // `testUrl` is filtered out like `mode`, since it is a field of the core options.
  expect(withoutUpdateParams({ ...settings, mode: 'global', testUrl: '' })).toEqual(patch)
  const tun = { ...settings.tun, mtu: 1500 }
  expect(withoutUpdateParams({ ...settings, tun })).not.toEqual(patch)
})
