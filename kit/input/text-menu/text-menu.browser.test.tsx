/*
 * Opens the menu on a real field or text in the browser and checks what it offers and what its
 * actions leave behind. `showPage` must come first, then `openOn` or a right click. The menu loads
 * and updates asynchronously, so most expectations poll.
 */
import { useState } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { BannerQueue } from '../../banners/banner-queue.ts'
import { finger } from '../../gestures/testing/finger.ts'
import { BaseNavigator } from '../../routes/base-navigator.tsx'
import { Navigator } from '../../routes/navigator.tsx'
import { untilHistoryRests } from '../../routes/testing/history.ts'
import { show } from '../../testing/show.tsx'
import { SelectableText } from '../selectable-text.tsx'
import { TextField, type TextFieldProps } from '../text-field.tsx'
import { TextMenuHost } from './host.tsx'

let banners: BannerQueue
let routes: BaseNavigator
beforeEach(() => {
  banners = new BannerQueue()
  routes = new BaseNavigator()
})

/**
 * Keeps the value in state, since the field is controlled and an edit would otherwise not last.
 */
function Field({ value: first = 'two words', ...props }: Partial<TextFieldProps>) {
  const [value, setValue] = useState(first)
  return <TextField {...props} value={value} onChange={setValue} />
}

const field = () => document.querySelector('input')!
/**
 * Skips inert rows, so an unfolded bar doesn't count beside its card, and a menu that is fading
 * out already reads as ''.
 */
const offered = () =>
  [...document.querySelectorAll('[role=menuitem]:not([inert] *)')]
    .map((row) => row.ariaLabel ?? row.textContent)
    .join(', ')
/**
 * Exact, because "Select" would also match "Select all".
 */
const pick = (name: string) => userEvent.click(page.getByRole('menuitem', { name, exact: true }))

async function showPage(props: Partial<TextFieldProps> = {}) {
  show(
    <>
      <Navigator navigator={routes}>
        <Field {...props} />
        <SelectableText>A1B2 C3D4</SelectableText>
      </Navigator>
      <TextMenuHost banners={banners} />
    </>,
  )
  await untilHistoryRests()
}

async function openOn(start: number, end: number) {
  field().focus()
  field().setSelectionRange(start, end)
  // The event must bubble to reach the host's listener on the window. It has no pointer type, so
  // the menu comes without touch handles.
  field().dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
  await expect.poll(offered).not.toBe('')
}

// "two words" has 9 characters, so 0 to 9 is the whole text and "Select all" is gone. An empty
// field counts as whole too.
test.each([
  [{}, 5, 5, 'Paste, Select, Select all'],
  [{ type: 'email' }, 0, 3, 'Cut, Copy, Paste, Select all'],
  [{}, 0, 9, 'Cut, Copy, Paste'],
  [{ value: '' }, 0, 0, 'Paste'],
  [{ type: 'password' }, 0, 3, 'Paste, Select all'],
  [{ readOnly: true }, 0, 3, 'Copy, Select all'],
])('a field %o selected from %i to %i offers %s', async (props, start, end, actions) => {
  await showPage(props)
  await openOn(start, end)
  expect(offered()).toBe(actions)
})

test('a finger selects a word and cuts it; the field keeps its focus, and can undo it', async () => {
  await showPage()
  // No word follows the caret at 9, so "Select" takes the one before it, from 4 to 9, and cutting
  // leaves "two ".
  await openOn(9, 9)
  await pick('Select')
  await expect.poll(offered).toBe('Cut, Copy, Paste, Select all')
  const { x, y } = page.getByRole('menuitem', { name: 'Cut' }).element().getBoundingClientRect()
  await finger.press(x + 20, y + 10)
  await finger.lift()
  await expect.poll(() => [field().value, offered()]).toEqual(['two ', ''])
  // Goes to the focused element, so the undo works only if the finger's press left the focus in
  // the field.
  await userEvent.keyboard('{Control>}z{/Control}')
  expect(field().value).toBe('two words')
})

test('keys paste through it, and a clipboard that refuses is told of', async () => {
  const read = vi.spyOn(navigator.clipboard, 'readText')
  const told = vi.spyOn(banners, 'show')
  onTestFinished(() => read.mockRestore())
  await showPage()
  read.mockResolvedValueOnce('more ')
  await openOn(4, 4)
  // With only a caret there is no "Cut" or "Copy", so the first arrow lands on "Paste".
  await userEvent.keyboard('{ArrowRight}{Enter}')
  await expect.poll(() => field().value).toBe('two more words')
  read.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'))
  await openOn(0, 0)
  await pick('Paste')
  // Exactly one call, so the paste that succeeded showed no banner.
  await expect.poll(() => told.mock.calls).toEqual([[expect.stringContaining('Ctrl+V'), 'warning']])
})

test.each([
  ['the way back', () => routes.goBack()],
  ['Escape', () => userEvent.keyboard('{Escape}')],
])('%s closes it, and leaves the selection', async (_, close) => {
  await showPage()
  await openOn(0, 3)
  // The open menu is a layer on the route. Its depth must be back at 0 in the end, also when
  // Escape closed the menu.
  await expect.poll(() => routes.depth).toBe(1)
  await close()
  await expect.poll(() => document.querySelector('.edit-menu')).toBe(null)
  expect([document.activeElement, field().selectionEnd, routes.depth]).toEqual([field(), 3, 0])
})

test('a right click on selectable text offers to select and to copy it', async () => {
  await showPage()
  await userEvent.click(page.getByText('A1B2 C3D4'), { button: 'right' })
  await pick('Select all')
  // The text is now wholly selected and can't be edited, which leaves only "Copy".
  await expect.poll(offered).toBe('Copy')
  expect(getSelection()!.toString()).toBe('A1B2 C3D4')
})

test('what a narrow window has no room for unfolds, and scrolls where it is low', async () => {
  const { innerWidth, innerHeight } = window
  onTestFinished(() => page.viewport(innerWidth, innerHeight))
  // Four rows need 42 * 4 + 16 = 184, more than the height of 130, so "Select all" has to be
  // scrolled to.
  await page.viewport(240, 130)
  await showPage()
  await openOn(0, 3)
  expect(offered()).toBe('Cut, Copy, More')
  await pick('More')
  await pick('Select all')
  await expect.poll(() => field().selectionEnd).toBe(9)
})
