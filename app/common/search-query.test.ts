/*
 * Checks that a search needs every word, in any order, case and field, and that a blank one keeps
 * all items.
 */
import { expect, test } from 'vitest'
import { SearchQuery, whereMatches } from './search-query.ts'

test('finds the items in whose fields every word occurs', () => {
  const lines = [
    { name: 'Tokyo 1', type: 'VLESS' },
    { name: 'Osaka', type: null },
  ]
  const find = (text: string) =>
    whereMatches(lines, new SearchQuery(text), ({ name, type }) => [name, type]).map(
      ({ name }) => name,
    )
  expect(find(' vless  TOK')).toEqual(['Tokyo 1'])
  // Each word occurs, but in different items.
  expect(find('tokyo osaka')).toEqual([])
  expect(find('  ')).toEqual(['Tokyo 1', 'Osaka'])
})
