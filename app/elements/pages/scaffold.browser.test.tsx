/*
 * Checks the page frame in a real browser: where its buttons go in phone and wide windows, how
 * actions fold beside a confirmation, a search or a selection, and how a form is saved. Most tests
 * compare the names of the visible buttons, in document order, with those expected in the bar, the
 * search or the foot.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { showFormSheet, showSheet } from '../../../kit/sheets/show-sheet.tsx'
import { AppBarSearchState } from '../search/state.ts'
import { showInWindow } from '../testing/show-in-window.tsx'
import { FormPage, FormRow, SecretFormRow } from './form-page.tsx'
import { Scaffold, type ScaffoldProps } from './scaffold.tsx'

/**
 * Routes that are inert, such as those covered by another, are left out. The label comes first,
 * because a button that shows only an icon has no text.
 */
const namesIn = (selector: string) =>
  Array.from(
    document.querySelectorAll(`.route:not([inert]) ${selector} button`),
    (button) => button.ariaLabel ?? button.textContent,
  )
const button = (name: string) => page.getByRole('button', { name })
const save = { glyph: Glyphs.check, tooltip: 'Save', onPressed: () => {} }
const edit = (props: Partial<ScaffoldProps> = {}) => (
  <Scaffold title="Edit" confirmation={save} {...props}>
    <p>Content</p>
  </Scaffold>
)

// The columns are the window, how the page is shown, the buttons in the bar, those at the foot,
// and the size of the title. Only a form sheet in a wide window moves its confirmation to the
// foot, where Cancel takes the place of the button at the start of the bar.
test.each([
  ['phone', 'first', ['Save'], [], '24px'],
  ['phone', 'page', ['Back', 'Save'], [], '17px'],
  ['wide', 'page', ['Back', 'Save'], [], '24px'],
  ['phone', 'form', ['Close', 'Save'], [], '17px'],
  ['wide', 'form', [], ['Cancel', 'Save'], '17px'],
  ['wide', 'sheet', ['Close', 'Save'], [], '24px'],
] as const)(
  'in a %s window a %s has its name, %j in its bar and %j at its foot',
  async (kind, shown, bar, foot, size) => {
    const { navigator } = await showInWindow(kind, shown === 'first' && edit())
    if (shown === 'page') void navigator.push(() => edit())
    if (shown === 'form') void showFormSheet(navigator, () => edit())
    if (shown === 'sheet') void showSheet(navigator, () => edit())
    await expect
      .element(page.getByRole('heading', { name: 'Edit' }))
      .toHaveStyle({ fontSize: size })
    expect([namesIn('.app-bar'), namesIn('.foot-actions')]).toEqual([bar, foot])
    // A first page has no way out to try.
    if (shown === 'first') return
    const opened = page.getByRole(shown === 'page' ? 'group' : 'dialog', { name: 'Edit' })
    await expect.element(opened).toHaveFocus()
    // The first name listed is the way out: Back or Close in the bar, or else Cancel at the foot.
    await button((bar[0] ?? foot[0])!)
      .last()
      .click()
    // Nothing pushed is left, so that button has closed what was opened.
    expect(navigator.depth).toBe(0)
  },
)

test('a page with a close button has no back button, and its folded actions are under More', async () => {
  const [onBack, onClose, onPressed] = [vi.fn(), vi.fn(), vi.fn()]
  // All three actions share one mock, so the count at the end also shows that nothing else was
  // triggered.
  const actions = ['Copy', 'Cut', 'Paste'].map((tooltip) => ({ ...save, tooltip, onPressed }))
  await showInWindow('wide', edit({ onBack, onClose, actions }))
  await button('Close').click()
  expect([onBack.mock.calls.length, onClose.mock.calls.length]).toEqual([0, 1])
  // Save takes one of three places. Three actions don't fit into the other two, so Copy stays and
  // the menu button gets the last place.
  expect(namesIn('.app-bar')).toEqual(['Close', 'Copy', 'Save', 'More'])
  await button('More').click()
  await page.getByRole('menuitem', { name: 'Paste' }).click()
  await expect.poll(() => onPressed).toHaveBeenCalledOnce()
})

test('the selection keeps its buttons in the bar and beside the search, and the actions make way', async () => {
  const named = (...names: string[]) => names.map((tooltip) => ({ ...save, tooltip }))
  const actions = named('Copy', 'Cut', 'Paste')
  await showInWindow(
    'wide',
    edit({
      confirmation: undefined,
      actions,
      searchActions: actions,
      searchState: AppBarSearchState(() => {}),
      selectionActions: named('All', 'None', 'Delete'),
    }),
  )
  // The first two selection actions are left out of the bar, so only Delete shows. With Search it
  // takes two places, and the third goes to the menu button, which holds all three actions.
  await expect.poll(() => namesIn('.app-bar')).toEqual(['Search', 'Delete', 'More'])
  await button('Search').click()
  // The open search has a row of its own, made from `searchActions` and the same selection
  // buttons.
  expect(namesIn('.bar-search')).toEqual(['Delete', 'Copy', 'More'])
})

test('Enter in any field saves a form once, and so does the button at its foot', async () => {
  const onSave = vi.fn()
  const { navigator } = await showInWindow('wide', null)
  void showFormSheet(navigator, () => (
    <FormPage title="Proxy" onSave={onSave}>
      <FormRow title="Host" value="" onChange={() => {}} />
      <SecretFormRow title="Secret" value="" onChange={() => {}} />
    </FormPage>
  ))
  await page.getByRole('textbox', { name: 'Host' }).click()
  await userEvent.keyboard('{Enter}')
  await button('Save').click()
  // One call comes from Enter and one from the button. If either saved twice, the count would be
  // higher.
  expect(onSave).toHaveBeenCalledTimes(2)
})
