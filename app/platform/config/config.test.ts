/*
 * Checks what decodePlatformConfig accepts, how it normalizes addresses and with which message it
 * rejects a document. The tests change single parts of a valid test document through
 * platformConfig, so each failure comes from the part that was changed. The built-in configuration
 * is decoded as well.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { platformConfig, platformDocument } from '../testing/test-platform.ts'
import { builtInConfig } from './built-in.ts'
import { decodePlatformConfig } from './config.ts'

const ownConfig = new URL('built-in.json', import.meta.url)
const withOrigins = (...origins: unknown[]) => platformConfig({ api: { origins } }).apiOrigins
/**
 * Keeps the other discovery fields, because sources without verification keys are rejected.
 */
const withSources = (...sources: unknown[]) =>
  platformConfig({ discovery: { ...platformDocument().discovery, sources } }).discoverySources

test('comes with a configuration of its own', () => {
  const config = decodePlatformConfig(builtInConfig())
  expect(config).toMatchObject({ platformId: 'torvane-production', configVersion: 11 })
  expect(config.apiOrigins).toHaveLength(4)
  expect(config.discoverySources).toHaveLength(3)
  expect(config.consoleOrigins).toEqual([config.websiteOrigin])
  // The tests use another built-in configuration, so the product's own is checked separately.
  expect(() => decodePlatformConfig(readFileSync(ownConfig, 'utf8'))).not.toThrow()
})

test('knows an origin in every way to write it', () => {
  // The first three are one origin: a closing slash, capitals in the host and the default port 443
  // make no difference. Port 8443 does, so two origins remain.
  const origins = ['https://a.test/', 'https://A.test', 'https://a.test:443', 'https://b.test:8443']
  expect(withOrigins(...origins)).toEqual(['https://a.test', 'https://b.test:8443'])
  expect(withSources('https://a.test/b.json')).toEqual(['https://a.test/b.json'])
})

// The long address has 15 + 2034 = 2049 characters, one more than 2048. It and the number fail
// with a different message than addresses that are readable but no plain HTTPS origin.
test.each([
  ['http://a.test', 'Invalid platform HTTPS URL'],
  ['https://a.test/path', 'Invalid platform HTTPS URL'],
  ['https://a.test/?', 'Invalid platform HTTPS URL'],
  ['https://me@a.test', 'Invalid platform HTTPS URL'],
  [`https://a.test/${'x'.repeat(2034)}`, 'Invalid platform URL'],
  [7, 'Invalid platform URL'],
])('rejects the origin %s', (address, message) => {
  expect(() => withOrigins(address)).toThrow(message)
})

test.each([
  'localhost',
  'a.localhost',
  'printer.local',
  'localhost.',
  '[::1]',
  '0.0.0.0',
  '10.1.2.3',
  '127.1',
  '0x7f.0.0.1',
  '2130706433',
  '100.64.0.1',
  '169.254.1.1',
  '172.31.0.1',
  '192.168.0.1',
  '224.0.0.1',
])('rejects the private or reserved host %s', (host) => {
  expect(() => withOrigins(`https://${host}`)).toThrow('Private platform destinations')
})

test.each(['11.0.0.1', '100.128.0.1', '172.32.0.1', '192.169.0.1', 'local.test'])(
  'calls %s',
  (host) => {
    expect(withOrigins(`https://${host}`)).toEqual([`https://${host}`])
  },
)

const [key] = platformDocument().configuration_verification_keys
const withKeys = (...keys: unknown[]) => ({ configuration_verification_keys: keys })
// The lists of 65 origins and 9 keys repeat a single entry, yet fail for their length, so the
// length is checked before duplicates are. "AAAA" decodes to 3 bytes instead of 32.
test.each([
  ['Invalid platform configuration identity', { schema_version: 2 }],
  ['Invalid platform configuration identity', { platform_id: '../a' }],
  ['Invalid platform configuration identity', { config_version: 0 }],
  ['Invalid platform configuration identity', { config_version: '1' }],
  ['Expected a platform JSON object', { api: null }],
  ['Unsupported platform API path prefix', { api: { origins: [], path_prefix: '/api/v2/' } }],
  ['No platform API origins configured', { api: { origins: [] } }],
  ['Invalid platform URL list', { api: { origins: Array(65).fill('https://a.test') } }],
  ['Discovery sources require verification keys', { discovery: { sources: ['https://a.test'] } }],
  ['Unsupported discovery encryption', { discovery: { decryption: { algorithm: 'aes-256-gcm' } } }],
  ['Invalid platform URL', { website_origin: ['https://a.test'] }],
  ['Invalid platform key', withKeys(key, key)],
  ['Invalid platform key', withKeys({ ...key, algorithm: 'RSA' })],
  ['Platform keys must contain 32 bytes', withKeys({ ...key, public_key_base64: 'AAAA' })],
  ['Invalid platform key list', withKeys(...Array(9).fill(key))],
  ['Platform configuration exceeds size limit', { more: 'x'.repeat(65_536) }],
])('%s', (message, changes) => {
  expect(() => platformConfig(changes)).toThrow(message)
})
