/*
 * Checks in a browser that a `ListItem` which opens a page gets the focus back on return, and that
 * a press on a row's text reaches its checkbox.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { showInWindow } from '../testing/show-in-window.tsx'
import { ListItem } from './list-item.tsx'

// Both window kinds run because `OpenItem` has two ways to open its page, and the focus has to
// survive either.
test.each(['phone', 'wide'] as const)(
  'in a %s window a row opens its page, and has the focus back afterwards',
  async (kind) => {
    const { navigator } = await showInWindow(
      kind,
      <ListItem.open title="About" page={() => <p>Version 1</p>} />,
    )
    const row = page.getByRole('button', { name: 'About' })
    await row.click()
    await expect.element(page.getByText('Version 1')).toBeVisible()
    expect(navigator.top.kind).toBe('page')
    await navigator.goBack()
    await expect.element(row).toHaveFocus()
  },
)

test('a press anywhere on a row toggles its checkbox once, unless that is read-only', async () => {
  const onChanged = vi.fn()
  await showInWindow(
    'phone',
    <>
      <ListItem.checkbox title="Mail" subtitle="org.mail" value={false} onChanged={onChanged} />
      <ListItem.checkbox title="Maps" value />
    </>,
  )
  // Presses the subtitle, not the box. `[[true]]` means a single call with the opposite of
  // `value={false}`; a press handled twice would add a second call.
  await userEvent.click(page.getByText('org.mail'))
  expect(onChanged.mock.calls).toEqual([[true]])
  await expect.element(page.getByRole('checkbox', { name: 'Maps' })).toBeDisabled()
})
