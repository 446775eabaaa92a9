import { expect, test } from 'vitest'
import { ensureControllerSecret, PatchClashConfig } from './patch-clash-config.ts'

const { defaults } = PatchClashConfig

test('gives an open controller a secret, and a closed one none', () => {
  const opened = ensureControllerSecret({ ...defaults, externalController: 'open' })
  expect(opened.secret).toMatch(/^[A-Za-z\d]{32}$/)
  expect(ensureControllerSecret(opened)).toBe(opened)
  expect(ensureControllerSecret({ ...opened, externalController: 'close' })).toEqual(defaults)
})

test('keeps a DNS section in force that was stored before single keys could be chosen', () => {
  const read = (json: object) => PatchClashConfig.fromJson({ dns: { listen: ':53' }, ...json })
  expect(read({}).dnsOverrideKeys.size).toBe(20)
  expect(read({ 'dns-override-keys': ['listen'] }).dnsOverrideKeys).toEqual(new Set(['listen']))
  expect(defaults.dnsOverrideKeys.size).toBe(0)
})
