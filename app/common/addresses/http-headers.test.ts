/*
 * Checks how a file name is picked from a `Content-Disposition` text and how a single header is
 * looked up.
 */
import { expect, test } from 'vitest'
import { getFileNameForDisposition, headerValue } from './http-headers.ts'

// `%zz` can't be decoded and `home` lacks the two apostrophes, so both rows fall back to
// `filename`. Empty names count as missing.
test.each([
  [`attachment; filename=home.yaml; filename*=UTF-8''%E7%BA%BF%E8%B7%AF.yaml`, '线路.yaml'],
  [`attachment; FILENAME*=utf-8'en'Home%20line`, 'Home line'],
  [`attachment; filename*=UTF-8''%zz; filename="a; \\"b\\".yaml"`, 'a; "b".yaml'],
  ['attachment; filename*=home; filename = plain ', 'plain'],
  [`attachment; filename*=UTF-8''; filename=""`, undefined],
  ['attachment', undefined],
  [undefined, undefined],
])('finds in %s the file name %s', (header, fileName) => {
  expect(getFileNameForDisposition(header)).toBe(fileName)
})

test('does not choose between several headers of one name', () => {
  const answer = {
    status: 200,
    headers: [
      ['a', '1'],
      ['b', '2'],
      ['b', '2'],
    ] as const,
  }
  expect(headerValue(answer, 'a')).toBe('1')
  expect(headerValue(answer, 'c')).toBeUndefined()
  // Equal values make no difference: the repeated name alone throws.
  expect(() => headerValue(answer, 'b')).toThrow('more than one header "b"')
})
