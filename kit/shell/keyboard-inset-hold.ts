import { type RefObject, useLayoutEffect, useState } from 'react'
import { followKeyboard, isWriting, keyboardInset } from './keyboard-inset.ts'

/**
 * Keeps the height of an inactive page while the on-screen keyboard opens for another. It follows a closing keyboard,
 * and ends when the page is active and the keyboard has closed, or when a person writes in the page.
 */
export function useKeyboardInsetHold(page: RefObject<HTMLElement | null>, isActive: boolean): void {
  const [hold] = useState(() => new KeyboardInsetHold())
  useLayoutEffect(() => {
    const element = page.current!
    const keep = () => hold.keep(element, isActive)
    const unfollow = followKeyboard(keep)
    element.addEventListener('focusin', keep)
    keep()
    return () => {
      element.removeEventListener('focusin', keep)
      // Deferred, since the keyboard's size is forgotten when its last listener is removed.
      queueMicrotask(unfollow)
    }
  }, [hold, page, isActive])
}

class KeyboardInsetHold {
  #held: { readonly inset: number; readonly height: number } | undefined

  keep(page: HTMLElement, isActive: boolean): void {
    const inset = keyboardInset()
    const isWrittenIn = isActive && isWriting() && page.contains(document.activeElement)
    if (this.#held && inset > this.#held.inset && !isWrittenIn) {
      page.style.minHeight = `${this.#held.height}px`
    } else {
      page.style.minHeight = ''
      this.#held = isActive ? undefined : { inset, height: page.offsetHeight }
    }
  }
}
