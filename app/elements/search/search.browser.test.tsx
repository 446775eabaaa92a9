/*
 * Drives the search of a scaffold in a real browser, with the keyboard and mouse, in a phone-sized
 * and a wide window. Each test opens the same page through `openApps`, whose `onSearch` spy
 * records the texts that the page receives. The tests follow where the focus goes and what ends
 * the search.
 */
import { expect, test, vi } from 'vitest'
import { type Locator, page, userEvent } from 'vitest/browser'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { Scaffold, type ScaffoldProps } from '../pages/scaffold.tsx'
import { showInWindow } from '../testing/show-in-window.tsx'
import { AppBarSearchState } from './state.ts'

const field = page.getByRole('searchbox')
const button = (name: string) => page.getByRole('button', { name })
const find = () => userEvent.keyboard('{Control>}f{/Control}')

async function openApps(kind: 'phone' | 'wide', props: Partial<ScaffoldProps> = {}) {
  const onSearch = vi.fn()
  const { navigator } = await showInWindow(kind, null)
  void navigator.push(() => (
    <Scaffold title="Apps" searchState={AppBarSearchState(onSearch)} {...props}>
      <main style={{ paddingTop: 100 }}>
        <button type="button">Mail</button>
      </main>
    </Scaffold>
  ))
  // The click waits for the pushed page to show, and gives each test the same start, with the
  // mouse on Mail.
  await button('Mail').click()
  return { navigator, onSearch }
}

test('going back first ends the search, clears its text, and focuses the search button', async () => {
  const { navigator, onSearch } = await openApps('phone', { searchInBar: true })
  await button('Search').click()
  await userEvent.keyboard('ma')
  expect(onSearch).toHaveBeenLastCalledWith('ma')
  await navigator.goBack()
  expect(onSearch).toHaveBeenLastCalledWith('')
  await expect.element(button('Search')).toHaveFocus()
  // The pushed page is still there, so going back was spent on the search alone.
  expect(navigator.depth).toBe(1)

  // The search opens again while it is closing. On a phone, only its cancel button ends it.
  await find()
  await expect.element(field).toHaveFocus()
  await button('Mail').click()
  await button('Cancel').click()
  await expect.element(field).not.toBeInTheDocument()
})

test('in a wide window it ends when its empty field is left, though not for its own actions', async () => {
  const all = { glyph: Glyphs.check, tooltip: 'All', onPressed: vi.fn() }
  // 250 characters are enough to fill the bar, so the heading has to give way to the buttons.
  const title = 'Apps '.repeat(50)
  await openApps('wide', { title, searchActions: [all], actions: [{ ...all, tooltip: 'Sort' }] })
  // The mouse now rests on the field.
  await button('Search').click()
  const pill = () => document.querySelector('.goo-pane')!.getBoundingClientRect()
  // Polled because the pill is still growing. It comes to rest 280 px wide, 20 px from the
  // window's right edge.
  await expect.poll(() => [pill().width, innerWidth - pill().right]).toEqual([280, 20])
  // Pressing a search action takes the focus from the empty field, which mustn't end the search.
  await button('All').click()
  await expect.element(field).toHaveFocus()
  const placeOf = (part: Locator) => part.element().getBoundingClientRect()
  expect(placeOf(page.getByRole('heading')).right).toBeLessThan(placeOf(button('All')).left)

  await userEvent.keyboard('mail')
  // The field holds text now, so leaving it keeps the search open.
  await button('Mail').click()
  await find()
  // One Backspace empties the field of four letters only because Ctrl+F has selected them all.
  await userEvent.keyboard('{Backspace}')
  await expect.element(field).toHaveValue('')
  await button('Mail').click()
  await expect.element(field).not.toBeInTheDocument()
  // The focus stays on what was clicked, instead of going back to the search button as it does
  // after going back.
  await expect.element(button('Mail')).toHaveFocus()
})

test('on a phone it lies at the foot, and takes Ctrl+F only while nothing lies over its page', async () => {
  const { navigator, onSearch } = await openApps('phone')
  await find()
  await userEvent.keyboard('ma')
  await button('Cancel').click()
  // Lists every call: one for each letter, then the empty text when the search ends.
  expect(onSearch.mock.calls).toEqual([['m'], ['ma'], ['']])
  await expect.element(field).not.toHaveFocus()
  // If the focus fell to the body, keyboard users would lose their place.
  expect(document.activeElement).not.toBe(document.body)

  void navigator.push(() => <p>Over it</p>)
  await expect.element(page.getByText('Over it')).toBeVisible()
  // `dispatchEvent` returns false once a listener prevents the default, but only for a cancelable
  // event. True thus means that the keys were left to the browser.
  const keys = new KeyboardEvent('keydown', { key: 'f', ctrlKey: true, cancelable: true })
  expect(dispatchEvent(keys)).toBe(true)
})
