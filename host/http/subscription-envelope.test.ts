/*
 * Checks that a file which the service encrypted is opened with the token of its download URL,
 * that a malformed envelope is refused, and that other files stay as they are.
 */
import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { encryptSubscription } from '../../service/lines/subscription-envelope.ts'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'

/** Writes the content to a file, decodes this as a download from the URL, and returns its text. */
async function decode(content: object | string, url: string) {
  const dataFolder = temporaryFolder()
  const { files } = testDevice({ dataFolder })
  const file = join(dataFolder, 'profile')
  await files.write(file, typeof content === 'string' ? content : JSON.stringify(content))
  await files.decodeSubscriptionContent(file, url)
  return await files.readText(file)
}

// The token is "t/1", written as t%2F1. In a path it must be cut off at the last "/" before it is
// decoded, or only "1" would be left.
test.each([
  'https://torvane.test/api/v1/client/subscribe?flag=1&token=t%2F1',
  'https://torvane.test/s/t%2F1',
])('opens a subscription with the token in %s', async (url) => {
  const envelope = encryptSubscription('proxies: []', 't/1')
  expect(await decode(envelope, url)).toBe('proxies: []')
  expect(await decode(` \n${JSON.stringify(envelope)}`, url)).toBe('proxies: []')
})

const envelope = encryptSubscription('proxies: []', 'abc')
// The expected message is the same for each row, since `openEnvelope` wraps whatever goes wrong.
// The salt is one character below the minimum of 16. The tag's 16 base64 characters are only 12
// bytes, which `authTagLength: 16` rejects.
test.each([
  ['another token', envelope, 's/abd'],
  ['no token', encryptSubscription('', ''), 's/'],
  ['a later version', { ...envelope, version: 2 }, 's/abc'],
  ['another algorithm', { ...envelope, algorithm: 'AES-256-GCM' }, 's/abc'],
  ['a short salt', encryptSubscription('', 'abc', 'x'.repeat(15)), 's/abc'],
  ['a long nonce', { ...envelope, nonce: randomBytes(16).toString('base64') }, 's/abc'],
  ['a short tag', { ...envelope, tag: envelope.tag.slice(0, 16) }, 's/abc'],
  ['no data', { ...envelope, data: undefined }, 's/abc'],
])('refuses an envelope with %s', async (_, refused, path) => {
  await expect(decode(refused, `https://torvane.test/${path}`)).rejects.toThrow(
    'Invalid encrypted subscription',
  )
})

// The first has the name but doesn't begin with "{", and the second lacks the name. In the third
// the name starts at offset 131, beyond the 128 bytes that are looked at.
test.each([
  'proxies: ["torvane-subscription"]',
  '{"proxies": []}',
  `{${' '.repeat(120)}"format": "torvane-subscription"}`,
])('leaves what is no envelope as it is: %s', async (content) => {
  expect(await decode(content, 'https://torvane.test/s/abc')).toBe(content)
})
