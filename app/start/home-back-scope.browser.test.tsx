/*
 * Goes back twice from the Me tab on three kinds of machine, and checks which tab is shown and how
 * often the app is asked to close. Closing is mocked, so the page survives it and the second step
 * can be observed.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { rootNavigatorProvider } from '../elements/pages/root-navigator.ts'
import { showScreen } from '../elements/testing/show-screen.tsx'
import { navigationItems } from '../home/navigation.tsx'
import { override, StateContainer } from '../state/container/container.ts'
import { type App, appProvider } from '../state/machine/app-plugin.ts'
import { isTelevisionProvider } from '../state/machine/facts.ts'
import { currentPageLabelProvider, navigationItemsStateProvider } from '../state/view/navigation.ts'
import { HomeBackScopeContainer } from './home-back-scope.tsx'
import { systemActionProvider } from './system-action.ts'

// On a television, the first step only selects `simpleConnection` and the second closes, which
// makes one call. On a phone both steps close, because the guard stays in place after it has run.
test.each([
  ['a desktop', { shown: 'simpleMe', closes: 0 }],
  ['a phone', { shown: 'simpleMe', closes: 2 }],
  ['a television', { shown: 'simpleConnection', closes: 1 }],
])('going back twice from Me on %s', async (machine, { shown, closes }) => {
  // The scope only compares the `App` with null, so an empty object is enough for a phone or a
  // television.
  const state = new StateContainer([
    override(appProvider, machine === 'a desktop' ? null : ({} as App)),
    override(isTelevisionProvider, machine === 'a television'),
    override(navigationItemsStateProvider, navigationItems),
  ])
  const close = vi.spyOn(state.notifier(systemActionProvider), 'handleClose').mockResolvedValue()
  state.notifier(currentPageLabelProvider).set('simpleMe')
  showScreen(state, <HomeBackScopeContainer>Home</HomeBackScopeContainer>)
  await expect.element(page.getByText('Home')).toBeVisible()
  const navigator = state.read(rootNavigatorProvider)
  // The 2 and 1 closes both become one step back, the guard's, and a desktop has 0. Going back
  // before the guard is registered would miss it.
  await expect.poll(() => navigator.stepsBack).toBe(Math.min(closes, 1))
  await navigator.goBack()
  await navigator.goBack()
  expect(state.read(currentPageLabelProvider)).toBe(shown)
  expect(close).toHaveBeenCalledTimes(closes)
})
