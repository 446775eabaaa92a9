/*
 * Steers a menu by keyboard: at each key press it looks up the rows in the DOM, then moves the
 * focus, clicks a row, or calls `menu` or `close`.
 */
import type { KeyboardEvent } from 'react'
import type { MenuState } from './menu-state.ts'

/** Handles the keys in the top card of a menu, except Escape, which the navigator handles. */
export function takeMenuKey(event: KeyboardEvent<HTMLElement>, menu: MenuState, close: () => void) {
  const { key, currentTarget: card } = event
  const rows = rowsIn(card)
  const index = rows.indexOf(event.target as HTMLElement)
  const folded = rows[index]?.ariaExpanded === 'false' ? rows[index] : undefined
  const [inward, outward] = card.matches(':dir(rtl)') ? ['Left', 'Right'] : ['Right', 'Left']
  // Wraps at both ends, as `at` counts negative indexes from the end: up from row 0 gives -1, the
  // last row. While no row has the focus, `index` is -1, so down goes to row 0.
  const goTo = (next: number) => rows.at(next % rows.length)?.focus()

  if (key === 'ArrowDown') goTo(index + 1)
  else if (key === 'ArrowUp') goTo(Math.max(index, 0) - 1)
  else if (key === 'Home') goTo(0)
  else if (key === 'End') goTo(-1)
  else if (key === `Arrow${outward}`) menu.pop()
  else if (key === `Arrow${inward}`) folded?.click()
  else if (key === 'Tab') close()
  else return
  event.preventDefault()
}

export function rowsIn(card: Element): HTMLElement[] {
  return [...card.querySelectorAll<HTMLElement>('.menu-row')]
}
