import type { ReactNode } from 'react'
import { page } from 'vitest/browser'
import { type Override, StateContainer } from '../../state/container/container.ts'
import { viewSizeProvider } from '../../state/view/size.ts'
import { rootNavigatorProvider } from '../pages/root-navigator.ts'
import { showScreen } from './show-screen.tsx'

/** Shows a first page on a phone or in a wide window. Returns the state and the root navigator. */
export async function showInWindow(
  kind: 'phone' | 'wide',
  screen: ReactNode,
  overrides: Override[] = [],
) {
  const size = { width: kind === 'phone' ? 390 : 1000, height: 700 }
  await page.viewport(size.width, size.height)
  const state = new StateContainer(overrides)
  state.notifier(viewSizeProvider).set(size)
  const navigator = state.read(rootNavigatorProvider)
  navigator.setIsMobile(kind === 'phone')
  showScreen(state, screen)
  return { state, navigator }
}
