import { isTextField } from './is-text-field.ts'

/**
 * Marks the page with `data-focus-moved-by-key` while a person navigates by keyboard, until the function it returns is
 * called. `:focus-visible` does the same, except for text fields, which always match it.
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

/** Focuses an element without scrolling to it, and shows no focus ring after a touch or a click. */
export function moveFocus(element: HTMLElement): void {
  const showsRing = isFocusMovedByKey() || isTextField(element)
  element.focus({ preventScroll: true, focusVisible: showsRing })
}

/** Whether it is Enter, or the select key (OK) of a remote control. */
export function isSelectKey({ key }: KeyboardEvent): boolean {
  return key === 'Enter' || key === 'Select'
}

const movingKeys = /^(Enter|Select| |Arrow.*)$/
