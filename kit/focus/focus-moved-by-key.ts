import { isTextField } from './is-text-field.ts'

/**
 * Marks the page with `data-focus-moved-by-key` while a person gets around by keys, until the function it returns is
 * called. `:focus-visible` says the same of everything but text fields, which always show where somebody writes.
 */
export function followFocusKeys(): () => void {
  const { documentElement: page } = document
  const listening = new AbortController()
  const mark = (isMoved: boolean) => page.toggleAttribute('data-focus-moved-by-key', isMoved)
  const takeKey = ({ key, target }: KeyboardEvent) => {
    if (key === 'Tab' || (movingKeys.test(key) && !isTextField(target))) mark(true)
  }
  const options = { capture: true, signal: listening.signal }
  addEventListener('keydown', takeKey, options)
  addEventListener('pointerdown', () => mark(false), options)
  return () => {
    listening.abort()
    mark(false)
  }
}

export function isFocusMovedByKey(): boolean {
  return document.documentElement.hasAttribute('data-focus-moved-by-key')
}

/** Gives an element the focus where it is. Left to itself, the browser would show a ring to a finger too. */
export function moveFocus(element: HTMLElement): void {
  const showsRing = isFocusMovedByKey() || isTextField(element)
  element.focus({ preventScroll: true, focusVisible: showsRing })
}

/** The key in the middle of a remote control's arrows. */
export function isSelectKey({ key }: KeyboardEvent): boolean {
  return key === 'Enter' || key === 'Select'
}

const movingKeys = /^(Enter|Select| |Arrow.*)$/
