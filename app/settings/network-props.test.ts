/*
 * Checks that a login entry needs both the switch and a user name, while an empty password still
 * gives "me:".
 */
import { expect, test } from 'vitest'
import { credentials } from './network-props.ts'

test.each([
  [true, 'me', 'pass', ['me:pass']],
  [true, 'me', '', ['me:']],
  [true, '', 'pass', []],
  [false, 'me', 'pass', []],
])('asks for credentials: switched on %s, "%s", "%s"', (enable, username, password, expected) => {
  expect(credentials({ enable, username, password })).toEqual(expected)
})
