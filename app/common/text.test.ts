/*
 * Checks the text helpers, the unique labels and the MD5 digest, mainly where a length limit or a
 * character outside ASCII matters.
 */
import { expect, test } from 'vitest'
import { toMd5 } from './encodings/to-md5.ts'
import { uniqueLabelFor } from './ids/unique-label.ts'
import { take, takeFirstValid } from './text.ts'

test('takes the first text that isn’t blank', () => {
  expect(takeFirstValid('  ', null, ' x ', 'y')).toBe('x')
  expect(takeFirstValid(undefined, '')).toBe('')
})

const long = 'x'.repeat(64)

// A number at the end is counted on, past taken ones: 9 becomes 11 when 10 exists. The suffix
// counts towards the limit: 61 letters and the three characters of "(1)" make 64.
test.each([
  ['Home', [], 'Home'],
  ['Home', ['Home'], 'Home(1)'],
  ['Home(1)', ['Home(1)'], 'Home(2)'],
  ['Home (9)', ['Home (9)', 'Home (10)'], 'Home (11)'],
  [' ', ['line.test'], 'line.test(1)'],
  [long, [long], `${'x'.repeat(61)}(1)`],
  // The limit of 64 code units would split the surrogate pair.
  [`${'x'.repeat(63)}😀`, [], 'x'.repeat(63)],
])('labels "%s" beside %j as "%s"', (label, taken: string[], unique) => {
  expect(uniqueLabelFor(label, 'line.test', (other) => taken.includes(other))).toBe(unique)
})

test('cuts no character in half', () => {
  // The emoji takes two code units, so a cut after two would leave its first half, which is
  // dropped too.
  expect(take('a😀b', 2)).toBe('a')
  expect(take('a😀b', 3)).toBe('a😀')
})

test('digests the UTF-8 form of a text', () => {
  expect(toMd5('')).toBe('d41d8cd98f00b204e9800998ecf8427e')
  expect(toMd5('é')).toBe('66ddcd97cfdeabb2f6fb8a999b4bc76f')
})
