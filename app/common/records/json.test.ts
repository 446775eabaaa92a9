/*
 * Checks that JSON text survives parsing and writing with its digits and key order intact, and
 * that a parse error doesn't reveal the text.
 */
import { expect, test } from 'vitest'
import { type Json, parseJson, stringifyJson } from './json.ts'

// In the row with digits inside strings, `findLongNumbers` also collects the ones between ":" and
// ",". They round to the same `number` as the real value ending in 781, which would thus get the
// wrong digits; only the leftover count triggers the exact second parse.
test.each<[string, Json]>([
  [
    '{"id":9007199254740993,"at":[-123456789012345678]}',
    { id: 9007199254740993n, at: [-123456789012345678n] },
  ],
  ['1234567890123456789', 1234567890123456789n],
  [
    '{ "id" : 1234567890123456789 , "safe": 1700000000000000 }',
    { id: 1234567890123456789n, safe: 1700000000000000 },
  ],
  [
    '[0.30000000000000004,1e300,1234567890123456.5]',
    [0.30000000000000004, 1e300, 1234567890123456.5],
  ],
  // Digits within a string stay unchanged, whatever is around them.
  [
    '["1234567890123456789",":1234567890123456789,\\"",1234567890123456781]',
    ['1234567890123456789', ':1234567890123456789,"', 1234567890123456781n],
  ],
  ['{"Zürich\ud800":1234567890123456789}', { 'Zürich\ud800': 1234567890123456789n }],
  ['{"10":1234567890123456789,"2":1}', { 10: 1234567890123456789n, 2: 1 }],
])('reads %s exactly', (text, json) => {
  expect(parseJson(text)).toStrictEqual(json)
})

// Plain JavaScript objects would list "2" and "10" before "id", so the first row passes only
// through the order kept in `keyOrders`.
test.each([
  '{"id":1234567890123456789,"10":[true,null],"2":{"__proto__":"a\\"b"}}',
  '{"__proto__":{"id":1234567890123456789},"a":[1.5,-2,"\\u0000"]}',
  '[]',
  '{}',
])('writes %s as it was read', (text) => {
  expect(stringifyJson(parseJson(text))).toBe(text)
})

test.each(['', '{"password":"secret"', '[1234567890123456789', 'secret'])(
  'refuses %s without showing it',
  (text) => {
    expect(() => parseJson(text)).toThrow(new SyntaxError('The text is not valid JSON'))
  },
)
