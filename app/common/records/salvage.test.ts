/*
 * Checks how damaged documents are decoded: sound parts are kept, damaged ones give way to
 * defaults or disappear from their list or map, and a warning names the discarded places. Further
 * tests cover nested salvaging, input that can't be rescued, and a default for a whole value.
 */
import { expect, test } from 'vitest'
import { watchWarnings } from '../log/testing/watch-warnings.ts'
import { type Json, parseJson } from './json.ts'
import { integer, listOf, mapOf, string } from './kind.ts'
import { record } from './record.ts'
import { decodeOrRestoreDefault, salvaging } from './salvage.ts'

/**
 * The required name and the optional price make the difference below: a dish with a bad price gets
 * 0, but one with a bad name is dropped from the list.
 */
const Dish = record({ name: string, price: integer.or(0) })
const Menu = record({
  title: string.or('Menu'),
  seats: integer.or(2),
  dishes: listOf(Dish).or([]),
  dessert: record({ name: string.or('Cake'), price: integer.or(5) }).orNull,
  notes: mapOf(string).or(new Map()),
})
const SafeMenu = salvaging('menu', Menu)

const soup = { name: 'Soup', price: 4 }

// Each row holds the discarded places with the first error, the input, and what differs from the
// defaults. Places count by the original list, hence dishes[2] and dishes[4]. A dessert with a
// sound name keeps it and gets the default price 5, but one with nothing except a bad price
// becomes null.
test.each<[string, Json, object]>([
  ['seats: seats: expected a number', { title: 'A', seats: 'many' }, { title: 'A' }],
  [
    'dishes[2], dishes[4]: dishes[2].name: expected a text',
    { dishes: [soup, soup, { name: 1 }, soup, 5], seats: 3 },
    { dishes: [soup, soup, soup], seats: 3 },
  ],
  [
    'dishes[0].price: dishes[0].price: expected a number',
    { dishes: [{ name: 'Soup', price: 'x' }] },
    { dishes: [{ name: 'Soup', price: 0 }] },
  ],
  [
    'dessert.price: dessert.price: expected a number',
    { dessert: { name: 'Ice', price: 'x' } },
    { dessert: { name: 'Ice', price: 5 } },
  ],
  [
    'dessert: dessert.price: expected a number',
    { dessert: { price: 'x' }, title: 'A' },
    { title: 'A' },
  ],
  [
    'notes.2: notes.2: expected a text',
    parseJson('{"notes":{"10":"a","2":2,"1":"b"}}'),
    {
      notes: new Map([
        ['10', 'a'],
        ['1', 'b'],
      ]),
    },
  ],
])('drops only what is damaged: %s', (report, json, kept) => {
  const warnings = watchWarnings()
  expect(SafeMenu.fromJson(json)).toStrictEqual({ ...Menu.defaults, ...kept })
  // `replace` with a string changes the first match only, so the error's name lands between the
  // list of places and the message.
  expect(warnings).toEqual([
    `Discarded damaged menu values ${report.replace(': ', ': UnreadableError: ')}`,
  ])
})

test('stays silent inside a document that is itself damaged', () => {
  const warnings = watchWarnings()
  const Evening = salvaging('evening', record({ guests: integer.or(0), menu: SafeMenu }))

  const damagedMenu = { title: 'A', seats: 'many' }
  const menu = { ...Menu.defaults, title: 'A' }
  expect(Evening.fromJson({ guests: 3, menu: damagedMenu })).toEqual({ guests: 3, menu })
  // `splice(0)` also empties the array, so that the last expectation sees only the warnings of the
  // second decoding.
  expect(warnings.splice(0)).toEqual([expect.stringContaining('damaged menu values seats:')])

  // Now the guests are damaged too: the menu is still salvaged, but only the outer document
  // reports.
  expect(Evening.fromJson({ guests: '3', menu: damagedMenu })).toEqual({ guests: 0, menu })
  expect(warnings).toEqual([expect.stringContaining('damaged evening values guests:')])
})

test('fails where nothing that remains can be read', () => {
  const warnings = watchWarnings()
  const SafeDish = salvaging('dish', Dish)
  // Both fields are reported as discarded, yet decoding still throws, because the name has no
  // default to fall back on.
  expect(() => SafeDish.fromJson({ price: 1, name: 5 })).toThrow('name: expected a text')
  expect(warnings).toEqual([expect.stringContaining('damaged dish values price, name:')])
  expect(() => SafeDish.fromJson([])).toThrow('expected an object')
})

test('restores a default and says so', () => {
  const warnings = watchWarnings()
  const read = () => listOf(string).fromJson([5])
  expect(decodeOrRestoreDefault('string list', read, () => ['none'])).toEqual(['none'])
  expect(warnings).toEqual([
    'Discarded damaged string list and restored defaults: UnreadableError: [0]: expected a text',
  ])
})
