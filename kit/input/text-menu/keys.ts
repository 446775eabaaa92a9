/**
 * Lets arrow keys move through the edit menu while the text keeps the focus, until the function it returns is called.
 * Any other key closes the menu and does what it always does.
 */
export function takeEditMenuKeys(text: HTMLElement, close: () => void): () => void {
  let active: HTMLElement | undefined
  const activate = (row: HTMLElement | undefined) => {
    active?.removeAttribute('data-active')
    active = row
    row?.setAttribute('data-active', '')
    row?.scrollIntoView({ block: 'nearest' })
    // Screen readers treat this row as if it had the focus.
    if (row) text.setAttribute('aria-activedescendant', row.id)
    else text.removeAttribute('aria-activedescendant')
  }

  const take = (event: KeyboardEvent) => {
    const { key } = event
    if (/^(Shift|Control|Alt|Meta|ContextMenu|F10)$/.test(key)) return
    const rows = shownRows()
    const index = rows.indexOf(active!)
    const forward = rows[0]?.matches(':dir(rtl)') ? 'ArrowLeft' : 'ArrowRight'
    if (key.startsWith('Arrow') && !event.shiftKey) {
      const isForward = key === forward || key === 'ArrowDown'
      activate(rows.at(isForward ? (index + 1) % rows.length : Math.max(index, 0) - 1))
    } else if ((key === 'Enter' || key === ' ') && index >= 0) {
      active!.click()
      // The click may have replaced the rows.
      requestAnimationFrame(() => active && activate(shownRows()[0]))
    } else {
      close()
      if (key !== 'Escape') return
    }
    event.preventDefault()
    event.stopPropagation()
  }
  addEventListener('keydown', take, true)
  return () => {
    removeEventListener('keydown', take, true)
    activate(undefined)
  }
}

function shownRows(): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>('.edit-menu [role=menuitem]:not([inert] *)')]
}
