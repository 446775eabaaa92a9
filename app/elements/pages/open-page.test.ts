/*
 * Checks which routes `openPage` closes in a tab that has a page and a sheet open over its first
 * page.
 */
import { expect, test } from 'vitest'
import { override } from '../../state/container/container.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { navigationItemsStateProvider } from '../../state/view/navigation.ts'
import { openPage } from './open-page.ts'
import { tabNavigatorProvider } from './tab-navigator.ts'

test('whoever is led to a tab sees its first page, or the page in it that must stay', async () => {
  const store = { label: 'simpleStore', glyph: { shapes: [] }, builder: () => null } as const
  const state = await testContainer([override(navigationItemsStateProvider, [store])])
  const navigator = state.read(tabNavigatorProvider('simpleStore'))
  for (const _ of ['a page', 'its sheet']) void navigator.push(() => null)
  const [first, page, sheet] = navigator.routes
  sheet?.addLayer(() => {})
  // The guarded page has index 1, so only the routes from index 2 on are closed, which is the
  // sheet.
  const end = page?.addGuard(() => false)
  openPage('simpleStore', state)
  expect([navigator.top, sheet?.isLeaving]).toEqual([page, true])
  end?.()
  // Without a guard the search gives -1, so every route is told to close, and the first one still
  // remains.
  openPage('simpleStore', state)
  expect(navigator.top).toBe(first)
})
