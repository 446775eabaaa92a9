/*
 * Checks the stored form of passwords in both directions: random nonces and a round trip, then
 * which inputs pass as plain text and which read as empty.
 */
import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { preparePasswords, storedPassword } from './stored-password.ts'

const { fromJson, toJson } = storedPassword

test('hides a password differently each time, and reads it back', async () => {
  await preparePasswords(testDevice().system)
  // Takes more than 16 bytes in UTF-8, so `combine` has to start over in the nonce and mask.
  const password = 'pässwörd 🔑 longer than the nonce'
  const stored = [toJson(password), toJson(password)]
  expect(new Set(stored).size).toBe(2)
  expect(stored.map(fromJson)).toEqual([password, password])
  expect(stored[0]).toMatch(/^v1\.[\w-]{22}==\.[\w-]+=*$/)
  expect(toJson('')).toBe('')
})

const nonce = 'AAAAAAAAAAAAAAAAAAAAAA=='

// `v1.a.b.c` has one part too many for the pattern in `reveal` and comes back unchanged, while
// `v1.AAAA.AAAA` matches but has a nonce of 3 bytes instead of 16.
test.each([
  // Plain text.
  ['', ''],
  ['secret', 'secret'],
  ['v2.a.b', 'v2.a.b'],
  ['v1.a.b.c', 'v1.a.b.c'],
  // Damaged.
  ['v1.AAAA.AAAA', ''],
  [`v1.${nonce}.AAA`, ''],
  [`v1.${nonce}.A+A=`, ''],
  [`v1.${nonce.slice(0, -2)}.AAAA`, ''],
  [`v1.${nonce}._w==`, ''],
])('reads %j as %j', async (stored, password) => {
  await preparePasswords({ passwordMask: async () => new Uint8Array(16) })
  expect(fromJson(stored)).toBe(password)
})
