/*
 * Checks that itemsFor keeps an entry without modes in either layout, and one with modes only
 * where its list names the layout.
 */
import { expect, test } from 'vitest'
import { itemsFor, type NavigationItem } from './navigation.ts'

test('shows an entry in the layouts that it names, or in both', () => {
  const entry = { glyph: { shapes: [] }, builder: () => null }
  const items: NavigationItem[] = [
    { ...entry, label: 'simpleConnection' },
    { ...entry, label: 'simpleLines', modes: ['desktop'] },
  ]
  expect(itemsFor('mobile', items)).toEqual([items[0]])
  expect(itemsFor('desktop', items)).toEqual(items)
})
