import { expect, test } from 'vitest'
import { type DiscoveryContent, Publisher } from '../../../service/testing/publisher.ts'
import { platformSignatureMessage } from '../config/signatures.ts'
import { platformConfig, publisher } from '../testing/test-platform.ts'
import { openPlatformDiscovery } from './envelope.ts'

const config = platformConfig()
const open = async (text: string) =>
  new TextDecoder().decode(await openPlatformDiscovery(text, config))
const plain: DiscoveryContent = { key_id: '', payload_base64: btoa('{"version":1}') }
const encrypted = publisher.encrypt({ version: 1 })

test('opens what the service has signed, encrypted or not', async () => {
  expect(await open(publisher.publish(encrypted))).toBe('{"version":1}')
  expect(await open(publisher.publish(plain))).toBe('{"version":1}')
})

test('keeps the parts of a signed message apart', () => {
  const parts = [new TextEncoder().encode('ab'), new Uint8Array()]
  expect([...platformSignatureMessage(parts)]).toEqual([0, 0, 0, 2, 97, 98, 0, 0, 0, 0])
})

const changed = (changes: object) =>
  JSON.stringify({ ...JSON.parse(publisher.publish(encrypted)), ...changes })
test.each([
  ['Invalid platform signature', changed({ ciphertext: btoa('{}') })],
  ['Invalid platform signature', changed({ signature: btoa('x'.repeat(63)) })],
  ['Invalid platform signature', new Publisher().publish(plain)],
  ['Untrusted platform signature key', changed({ signing_key_id: 'key-2' })],
  ['Untrusted platform signature key', changed({ signature: 'A'.repeat(129) })],
  ['Unsupported discovery format', changed({ format: 'torvane-bootstrap-v2' })],
  ['Unsupported discovery format', changed({ nonce: null })],
  ['Unknown discovery encryption key', publisher.publish({ ...encrypted, key_id: 'key-2' })],
  ['Invalid discovery encryption parameters', publisher.publish({ ...plain, key_id: 'key-1' })],
  [
    'Invalid discovery encryption parameters',
    publisher.publish({ ...encrypted, nonce: btoa('x'.repeat(16)) }),
  ],
  ['Discovery document exceeds size limit', ' '.repeat(65_537)],
])('%s', async (message, text) => {
  await expect(open(text)).rejects.toThrow(message)
})
