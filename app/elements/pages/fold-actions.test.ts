/*
 * Checks how actions are split between bar and menu. Each letter stands for one item, so a whole
 * result can be compared as a string, order included.
 */
import { expect, it } from 'vitest'
import { foldBarActions } from './fold-actions.ts'

const action = (tooltip: string) => ({ glyph: { shapes: [] }, tooltip, onPressed: () => {} })

// "P" is the primary action, "S" the confirmation and "m" a row of the menu.
it.each([
  ['abc', 0, 'abc', ''],
  ['abcdm', 0, 'ab', 'cdm'],
  ['abcP', 0, 'Pa', 'bc'],
  ['abm', 0, 'ab', 'm'],
  ['m', 0, '', 'm'],
  ['aS', 1, 'aS', ''],
  ['abS', 1, 'S', 'ab'],
  ['Sm', 2, 'S', 'm'],
])('of %s beside %i others, the bar keeps "%s" and the menu "%s"', (all, taken, bar, menu) => {
  // For "abcdm", five entries exceed three places, so one is kept for the menu button and two
  // actions stay. For "abS" beside one other, a single place is left, which the menu button needs.
  const { buttons, menuRows } = foldBarActions(
    {
      actions: (all.match(/[a-d]/g) ?? []).map(action),
      primaryAction: all.includes('P') ? action('P') : undefined,
      confirmation: all.includes('S') ? action('S') : undefined,
      menuItems: all.includes('m') ? [{ label: 'm' }] : [],
    },
    taken,
  )
  expect(buttons.map(({ tooltip }) => tooltip).join('')).toBe(bar)
  expect(menuRows.map(({ label }) => label).join('')).toBe(menu)
})

it('lets no folded action be started again while it is at work', () => {
  // Two occupied places leave one for two actions, so both land in the menu.
  const { menuRows } = foldBarActions(
    { actions: [action('a'), { ...action('b'), isLoading: true }] },
    2,
  )
  expect(menuRows.map(({ onTap }) => !!onTap)).toEqual([true, false])
})
