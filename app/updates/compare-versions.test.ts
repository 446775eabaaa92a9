import { expect, test } from 'vitest'
import { compareVersions } from './compare-versions.ts'

test.each([
  ['1.9.9', '1.10.0'],
  ['1.2.3', '1.2.3+5'],
  ['1.2.3+9', '1.2.3+10'],
  ['1.2.3-beta+5', '1.2.3'],
  ['1.2.3-beta', '1.2.3-beta.1'],
  ['1.2.3-beta.2', '1.2.3-beta.10'],
  ['1.2.3-1', '1.2.3-alpha'],
  ['1.2.3-alpha', '1.2.3-beta'],
])('%s is older than %s', (older, newer) => {
  expect(Math.sign(compareVersions(older, newer))).toBe(-1)
  expect(Math.sign(compareVersions(newer, older))).toBe(1)
})

test('knows equal versions, and what is none', () => {
  expect(compareVersions('1.2', '1.2.0')).toBe(0)
  expect(compareVersions('1.2.0-rc.1+7', '1.2.0-rc.1+7')).toBe(0)
  expect(() => compareVersions('latest', '1.2.0')).toThrow(SyntaxError)
})
