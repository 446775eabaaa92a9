/*
 * Checks how the window's width alone decides which entries the navigation lists and which page it
 * shows. One container serves every step: the entries are overridden, the width and the selected
 * page are set through their notifiers, and the derived state is read again after each change.
 */
import { afterEach, expect, test } from 'vitest'
import { override, StateContainer } from '../container/container.ts'
import {
  currentPageLabelProvider,
  type NavigationItem,
  navigationItemsStateProvider,
  navigationStateProvider,
  type PageLabel,
} from './navigation.ts'
import { viewSizeProvider } from './size.ts'

const item = (label: PageLabel, modes?: NavigationItem['modes']): NavigationItem => ({
  glyph: { shapes: [] },
  builder: () => null,
  label,
  modes,
})
const items = [item('simpleConnection'), item('simpleStore', ['desktop']), item('simpleMe')]
const state = new StateContainer([override(navigationItemsStateProvider, items)])
afterEach(() => state.dispose())

test('shows an entry in the layouts that it names, and the first page in place of one that has none', () => {
  const shown = (width: number) => {
    state.notifier(viewSizeProvider).set({ width, height: 800 })
    const { navigationItems, viewMode, pageLabel, currentIndex } =
      state.read(navigationStateProvider)
    return [viewMode, navigationItems.map(({ label }) => label), pageLabel, currentIndex]
  }
  state.notifier(currentPageLabelProvider).set('simpleStore')
  const all = ['simpleConnection', 'simpleStore', 'simpleMe']
  // At 600 the layout is still mobile, so the entry limited to 'desktop' drops out and the first
  // page stands in at index 0. The selection itself stays untouched, which is why 601 brings
  // 'simpleStore' back at index 1.
  expect(shown(600)).toEqual(['mobile', ['simpleConnection', 'simpleMe'], 'simpleConnection', 0])
  expect(shown(601)).toEqual(['laptop', all, 'simpleStore', 1])
  expect(shown(841)).toEqual(['desktop', all, 'simpleStore', 1])
})
