import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { sessionProvider } from '../account/session/signed-in.ts'
import { AppGlyphs } from '../elements/app-glyphs.ts'
import { tabNavigatorProvider } from '../elements/pages/tab-navigator.ts'
import { showScreen } from '../elements/testing/show-screen.tsx'
import { override, StateContainer } from '../state/container/container.ts'
import { hold } from '../state/container/provide.ts'
import {
  currentPageLabelProvider,
  type NavigationItem,
  navigationItemsStateProvider,
} from '../state/view/navigation.ts'
import { sideWidthProvider, viewSizeProvider } from '../state/view/size.ts'
import { HomePage } from './home-page.tsx'

/**
 * The textarea's text and scroll position live only in its DOM element, so they reveal whether a
 * tab was kept or built anew. 'simpleLines' is limited to the desktop mode, which gives the narrow
 * layout a page without a tab.
 */
const items: NavigationItem[] = [
  {
    glyph: AppGlyphs.shield,
    label: 'simpleConnection',
    builder: () => <textarea aria-label="Note" />,
  },
  { glyph: AppGlyphs.globe, label: 'simpleLines', modes: ['desktop'], builder: () => 'All lines' },
  { glyph: AppGlyphs.signal, label: 'simpleMe', builder: () => 'My account' },
]

const session = hold<string | null>(null)

async function show(width: number) {
  await page.viewport(width, 700)
  const state = new StateContainer([
    override(navigationItemsStateProvider, items),
    override(sessionProvider, session),
  ])
  // The app reads its size from this provider, not from the viewport, so both need the same width.
  // It is set before rendering, so that the first picture already has the right layout.
  state.notifier(viewSizeProvider).set({ width, height: 700 })
  showScreen(state, <HomePage />)
  return state
}

const destination = (name: string) => page.getByRole('button', { name, exact: true })

test.each([390, 1000])('at %i px, each page stays as the person left it', async (width) => {
  await show(width)
  const note = page.getByRole('textbox', { name: 'Note' })
  await note.fill('Milk')
  await destination('Me').click()
  await expect.element(page.getByText('My account')).toBeVisible()
  // Role locators leave out hidden elements, so this doesn't mean that the textarea is gone. The
  // 'Milk' found after the return shows that it stayed mounted.
  await expect.element(note).not.toBeInTheDocument()
  await expect.element(destination('Me')).toHaveAttribute('aria-current', 'page')
  await destination('Connect').click()
  await expect.element(note).toHaveValue('Milk')
})

// The side bar's width is the window's width minus that of the tabs: at 1000 px, 780 px remain for
// the tabs, which makes 220.
test.each([
  [390, 0],
  [700, 48],
  [1000, 220],
])('at %i px, the bar at the side takes %i', async (width, sideWidth) => {
  const state = await show(width)
  await expect.poll(() => state.read(sideWidthProvider)).toBe(sideWidth)
})

test('each tab begins at its top for whoever signs in or out', async () => {
  const state = await show(390)
  const note = page.getByRole('textbox', { name: 'Note' })
  // Twenty lines overflow the textarea. Without an overflow, `scrollTop` would stay at 0 and the
  // test would prove nothing.
  await note.fill('Milk\n'.repeat(20))
  const offset = () => note.element().scrollTop
  note.element().scrollTop = 50
  expect(offset()).toBe(50)
  state.notifier(session).set('first')
  await expect.poll(offset).toBe(0)
})

test('what was open in a tab when a session ended closes once it is out of sight', async () => {
  const state = await show(1000)
  const tab = state.read(tabNavigatorProvider('simpleConnection'))
  const open = (text: string) => void tab.push(() => text)
  open('Opened by a guest')
  // A session that begins closes nothing. The guest's page is still open after the tab is hidden,
  // so the depth is 1.
  state.notifier(session).set('first')
  await destination('Me').click()
  expect(tab.depth).toBe(1)

  await destination('Connect').click()
  // The session ends while the tab is visible, so the guest's page is only marked for closing and
  // stays in sight.
  state.notifier(session).set(null)
  await expect.element(page.getByText('Opened by a guest')).toBeVisible()
  // Opened after the session's end, so it isn't among the marked pages. Once the tab is hidden,
  // the guest's page closes and this one remains, which makes the depth 1 again.
  open('Sign in')
  await expect.element(page.getByText('Sign in')).toBeVisible()
  state.notifier(session).set('second')
  await destination('Me').click()
  expect(tab.depth).toBe(1)

  // This time the tab is already hidden when the session ends, so 'Sign in' closes without
  // waiting, and only the tab's first page is left.
  state.notifier(session).set(null)
  await destination('Connect').click()
  expect(tab.depth).toBe(0)
})

test('a page that a phone has no tab for shows the first one', async () => {
  const state = await show(390)
  state.notifier(currentPageLabelProvider).set('simpleMe')
  await expect.element(page.getByText('My account')).toBeVisible()
  // The wanted page exists only on the desktop and has no open pages in its tab, so nothing keeps
  // it on the screen.
  state.notifier(currentPageLabelProvider).set('simpleLines')
  await expect.element(destination('Connect')).toHaveAttribute('aria-current', 'page')
})

test('a finger slides the lens of the dock to another page', async () => {
  const state = await show(390)
  await expect.element(destination('Me')).toBeVisible()
  await userEvent.dragAndDrop(destination('Connect'), destination('Me'))
  await expect.poll(() => state.read(currentPageLabelProvider)).toBe('simpleMe')
})
