import { focusArea } from './focus-area.ts'
import { moveFocus } from './focus-moved-by-key.ts'

/** The `ref` of an element whose controls come and go, and whose focus is to stay inside. Every route has this already. */
export function keepFocusWithin(area: HTMLElement | null): (() => void) | undefined {
  return area ? keepFocus(area).stop : undefined
}

export interface KeptFocus {
  /** Focuses the control that had the focus last, or else the nearest button. */
  readonly restore: () => void
  readonly stop: () => void
}

/** Areas whose focus is kept inside at present. */
const keptAreas = new Set<Element>()

/**
 * When the control with the focus goes, the nearest button that is left gets it, or else the last resort. A field does
 * not: it would bring up a phone's keyboard. Of areas within each other the innermost decides.
 */
export function keepFocus(area: HTMLElement, lastResort = () => area): KeptFocus {
  /** The control that had the focus last, and then the buttons that can replace it, the nearest first. */
  let line: HTMLElement[] = []
  let innermost: Element | null = null
  const note = () => {
    const control = document.activeElement as HTMLElement
    if (!area.contains(control)) return
    line = [control, ...buttonsAround(control, area)]
    innermost = keptAreaAround(control)
  }
  const restore = () => {
    if (!line.some(takesFocus)) focusArea(lastResort())
  }
  const changes = new MutationObserver(() => {
    const isLost = line[0]?.isConnected === false && document.activeElement === document.body
    if (isLost && (innermost === area || !innermost?.isConnected)) restore()
  })
  keptAreas.add(area)
  note()
  changes.observe(area, { childList: true, subtree: true })
  area.addEventListener('focusin', note)
  // A focused iframe fires no `focusin` here: the window's `blur` is the only sign of it.
  addEventListener('blur', note)
  const stop = () => {
    keptAreas.delete(area)
    changes.disconnect()
    area.removeEventListener('focusin', note)
    removeEventListener('blur', note)
  }
  return { restore, stop }
}

function keptAreaAround(element: Element | null): Element | null {
  return !element || keptAreas.has(element) ? element : keptAreaAround(element.parentElement)
}

/** The other buttons of the area, the nearest first, and of two equally near the later one. Leaves out scrims. */
function buttonsAround(control: Element, area: Element): HTMLElement[] {
  const all = area.querySelectorAll<HTMLElement>('button:not([tabindex="-1"])')
  const buttons = [...all].filter((button) => button !== control)
  const follows = (button: Element) =>
    (control.compareDocumentPosition(button) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
  const place = buttons.filter((button) => !follows(button)).length - 0.25
  return buttons
    .map((button, index) => ({ button, distance: Math.abs(index - place) }))
    .sort((a, b) => a.distance - b.distance)
    .map(({ button }) => button)
}

/** Tries to focus the element. Returns whether it worked: a removed, disabled, hidden or inert one can't be focused. */
function takesFocus(element: HTMLElement): boolean {
  if (keptAreas.has(element)) focusArea(element)
  else moveFocus(element)
  return document.activeElement === element
}
