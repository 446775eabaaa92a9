/**
 * The `ref` of an element whose controls come and go. When the one with the focus goes, the nearest button that is left
 * gets it, or else the element itself. A field does not: it would bring up a phone's keyboard.
 */
export function keepFocusWithin(area: HTMLElement | null): (() => void) | undefined {
  if (!area) return undefined
  let focused: Element | undefined
  let neighbours: HTMLButtonElement[] = []

  const note = ({ target }: FocusEvent) => {
    const control = target as Element
    const buttons = [...area.querySelectorAll('button')]
    const follows = (button: Element) =>
      (control.compareDocumentPosition(button) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
    const place = buttons.filter((button) => !follows(button)).length - 0.75
    const distance = (button: HTMLButtonElement) => Math.abs(buttons.indexOf(button) - place)
    focused = control
    neighbours = buttons.toSorted((a, b) => distance(a) - distance(b))
  }
  const changes = new MutationObserver(() => {
    if (!focused || focused.isConnected) return
    focused = undefined
    if (document.activeElement !== document.body) return
    const heir = neighbours.find((button) => button.isConnected && !button.disabled) ?? area
    heir.focus({ preventScroll: true })
  })
  area.tabIndex = -1
  area.style.outline = 'none'
  area.addEventListener('focusin', note)
  changes.observe(area, { childList: true, subtree: true })
  return () => {
    area.removeEventListener('focusin', note)
    changes.disconnect()
  }
}
