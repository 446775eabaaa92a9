/*
 * Checks that the secret exists exactly while the controller is open, and that settings stored
 * without override keys derive them from the keys they contain.
 */
import { expect, test } from 'vitest'
import { ensureControllerSecret, PatchClashConfig } from './patch-clash-config.ts'

const { defaults } = PatchClashConfig

test('gives an open controller a secret, and a closed one none', () => {
  const opened = ensureControllerSecret({ ...defaults, externalController: 'open' })
  expect(opened.secret).toMatch(/^[A-Za-z\d]{32}$/)
  // The same object comes back, so a secret already in use isn't replaced by a new random one.
  expect(ensureControllerSecret(opened)).toBe(opened)
  expect(ensureControllerSecret({ ...opened, externalController: 'close' })).toEqual(defaults)
})

test('keeps in force what was stored before single keys could be chosen', () => {
  const stored = { dns: { listen: ':53' }, 'test-url': 'http://own.test', ipv6: true }
  const { dnsOverrideKeys, generalOverrideKeys } = PatchClashConfig.fromJson(stored)
  // One stored DNS key is enough to put all 20 former DNS names in force.
  expect(dnsOverrideKeys.size).toBe(20)
  // "test-url" isn't among the former general keys, and the derived list replaces the default with
  // `unifiedDelay`.
  expect([...generalOverrideKeys]).toEqual(['ipv6'])

  const chosen = { 'dns-override-keys': ['listen'], 'general-override-keys': [] }
  // Stored choices are spread last in the upgrade, so even an empty list wins over the derived
  // one.
  expect(PatchClashConfig.fromJson({ ...stored, ...chosen })).toMatchObject({
    dnsOverrideKeys: new Set(['listen']),
    generalOverrideKeys: new Set(),
  })
  expect(PatchClashConfig.fromJson({})).toEqual(defaults)
})
