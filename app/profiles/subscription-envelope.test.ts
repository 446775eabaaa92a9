/*
 * Encrypts subscriptions itself and checks that `openEnvelope` opens them with the token from the
 * URL, or refuses them with one fixed error. `isEnvelope` is checked separately, as it judges by
 * the start of a text.
 */
import { createCipheriv, hash, randomBytes } from 'node:crypto'
import { expect, test } from 'vitest'
import { isEnvelope, openEnvelope } from './subscription-envelope.ts'

const salt = '0123456789abcdef'

/** As the service encrypts it. */
function encrypt(content: string, token: string, salt = '0123456789abcdef') {
  // The token and the salt both enter the key, so a change of either makes the decryption fail.
  const key = hash('sha256', `torvane-subscription-v1\0${token}\0${salt}`, 'buffer')
  const nonce = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', key, nonce).setAAD(
    Buffer.from('torvane-subscription'),
  )
  const data = Buffer.concat([cipher.update(content), cipher.final()])
  return {
    format: 'torvane-subscription',
    version: 1,
    algorithm: 'aes-256-gcm',
    salt,
    nonce: nonce.toString('base64'),
    tag: cipher.getAuthTag().toString('base64'),
    data: data.toString('base64'),
  }
}

const open = async (envelope: object, url: string) =>
  new TextDecoder().decode(await openEnvelope(Buffer.from(JSON.stringify(envelope)), url))

// The token may be a query parameter or the last path segment, and is percent-decoded in both:
// `t%2F1` must give `t/1`.
test.each([
  'https://torvane.test/api/v1/client/subscribe?flag=1&token=t%2F1',
  'https://torvane.test/s/t%2F1',
])('opens a subscription with the token in %s', async (url) => {
  expect(await open(encrypt('proxies: []', 't/1'), url)).toBe('proxies: []')
})

const envelope = encrypt('proxies: []', 'abc')
// The cases with no token and with a short salt are encrypted consistently, so decryption alone
// wouldn't refuse them; they need a check of their own.
test.each([
  ['another token', envelope, 's/abd'],
  ['no token', encrypt('', ''), 's/'],
  ['a later version', { ...envelope, version: 2 }, 's/abc'],
  ['another algorithm', { ...envelope, algorithm: 'AES-256-GCM' }, 's/abc'],
  ['a short salt', encrypt('', 'abc', salt.slice(1)), 's/abc'],
  ['a long nonce', { ...envelope, nonce: randomBytes(16).toString('base64') }, 's/abc'],
  ['a short tag', { ...envelope, tag: randomBytes(12).toString('base64') }, 's/abc'],
  ['no data', { ...envelope, data: undefined }, 's/abc'],
])('refuses an envelope with %s', async (_, refused, path) => {
  await expect(open(refused, `https://torvane.test/${path}`)).rejects.toThrow(
    new SyntaxError('Invalid encrypted subscription'),
  )
})

// Leading white space is allowed, but the format name inside other text isn't enough.
test.each([
  [JSON.stringify(envelope), true],
  [` \n${JSON.stringify(envelope)}`, true],
  ['proxies: ["torvane-subscription"]', false],
  ['{"proxies": []}', false],
])('knows an envelope by its start: %s', (start, isOne) => {
  expect(isEnvelope(start)).toBe(isOne)
})
