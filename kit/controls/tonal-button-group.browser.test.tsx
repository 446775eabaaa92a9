/*
 * Moves the mouse over a group of two enabled buttons and a disabled one, and reads from the
 * page's geometry which of them the highlight marks.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { show } from '../testing/show.tsx'
import { IconButton } from './icon-button.tsx'
import { TonalButtonGroup } from './tonal-button-group.tsx'

test('the highlight follows the mouse to buttons that are enabled', async () => {
  show(
    <TonalButtonGroup size="bar">
      <IconButton tooltip="Search" />
      <IconButton tooltip="Sort" />
      <IconButton tooltip="Paste" disabled />
    </TonalButtonGroup>,
  )
  const markedBy = () => {
    const mark = document.querySelector('.hover-mark')!
    const { left, right } = mark.getBoundingClientRect()
    const isVisible = Number(getComputedStyle(mark).opacity) > 0.9
    const isBelow = (button: Element) => {
      const edges = button.getBoundingClientRect()
      // The mark is inset by 2 pixels on either side of its button, with less than a pixel of
      // tolerance.
      return Math.abs(edges.left + 2 - left) < 1 && Math.abs(edges.right - 2 - right) < 1
    }
    const marked = [...document.querySelectorAll('button')].find(isBelow)
    // Null means faded out. A visible mark that fits no button gives undefined, so it can't pass
    // for a hidden one.
    return isVisible ? marked?.getAttribute('aria-label') : null
  }
  const pointAt = (name: string) =>
    userEvent.hover(page.getByRole('button', { name }), { force: true })

  await pointAt('Search')
  await expect.poll(markedBy).toBe('Search')
  await pointAt('Sort')
  await expect.poll(markedBy).toBe('Sort')
  await pointAt('Paste')
  await expect.poll(markedBy).toBe(null)
})
