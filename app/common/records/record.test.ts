/*
 * Runs one record with many kinds of fields through decoding and encoding. `Journey` combines a
 * key style, a renamed key, an upgrade and a collector of unknown keys, so the tests cover how
 * these work together as well as defaults, limits and error messages.
 */
import { expect, test } from 'vitest'
import { type Json, parseJson, stringifyJson } from './json.ts'
import { bigint, boolean, integer, listOf, mapOf, number, oneOf, setOf, string } from './kind.ts'
import { kebabCase, record, unknownKeys } from './record.ts'

const Stop = record({ name: string, platform: integer.or(1) })
const Journey = record(
  {
    id: bigint,
    lineName: string.orNull,
    hasUDP: boolean.or(true),
    pace: oneOf({ slow: 'slow', veryFast: 'very-fast' }).or('slow'),
    stops: listOf(Stop).or([]),
    tags: setOf(string).or(new Set()),
    delays: mapOf(integer).or(new Map()),
    remarks: string.or(''),
    others: unknownKeys,
  },
  {
    keys: kebabCase,
    names: { remarks: 'Remarks' },
    // Taking `line` out of the rest keeps it from landing in `others`. The spread comes last, so
    // an existing "line-name" wins over the old key.
    upgrade: ({ line, ...json }) => ({ 'line-name': line ?? null, ...json }),
  },
)

test('writes what it read, in the order of its fields, with the keys it does not know behind them', () => {
  const text = `{
    "id": 1234567890123456789, "line-name": "Blue", "has-udp": false, "pace": "very-fast",
    "stops": [{ "name": "Main Street", "platform": 2 }], "tags": ["b", "a"],
    "delays": { "10": 1, "__proto__": 3, "2": 2 }, "Remarks": "x", "zone-fare": { "2": 1, "1": [] }
  }`
  const journey = Journey.fromJson(parseJson(text))
  // The pattern strips line breaks, indentation and spaces, except the one in "Main Street",
  // because the encoder writes compact JSON.
  expect(stringifyJson(Journey.toJson(journey))).toBe(text.replace(/\n *| (?!Street)/g, ''))
  expect([...journey.delays.keys()]).toEqual(['10', '__proto__', '2'])
})

test('takes defaults for what is absent or null, and the old form where there is no new one', () => {
  // The id has no default, so it must be given; its fraction is dropped, and 5.9 is read as 5n.
  const { id: _, ...fields } = Journey.fromJson({
    id: 5.9,
    line: 'Green',
    stops: null,
    'has-udp': null,
  })
  expect(fields).toStrictEqual({ ...Journey.defaults, lineName: 'Green' })
  expect(Journey.defaults).not.toHaveProperty('id')
})

test('huge numbers are limited to 64 bits instead of being read as infinite', () => {
  // `JSON.parse` turns -1e999 into -Infinity, while the 401-digit integer arrives as a `bigint`
  // and becomes Infinity in `Number`. Both are then clamped.
  const numbers = listOf(number).fromJson(parseJson(`[1e308, -1e999, 1${'0'.repeat(400)}, 2.5]`))
  expect(numbers).toEqual([2 ** 64, -(2 ** 64), 2 ** 64, 2.5])
})

// 1n << 63n is one more than the largest signed 64-bit integer, so `BigInt.asIntN` wraps it to a
// negative value and the comparison fails.
test.each<[string, Json]>([
  ['id: expected a number', {}],
  ['id: expected a 64-bit whole number', { id: 1n << 63n }],
  ['stops[1].name: expected a text', { id: 1, stops: [{ name: 'a' }, { name: 7777 }] }],
  ['delays.north: expected a number', { id: 1, delays: { north: '7777' } }],
  ['pace: expected one of slow, very-fast', { id: 1, pace: '7777' }],
  ['expected an object', '7777'],
])('names place and kind of what it refuses, not the value: %s', (message, json) => {
  expect(() => Journey.fromJson(json)).toThrow(expect.objectContaining({ message }))
})
