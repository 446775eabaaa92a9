import { type RefObject, useLayoutEffect, useState } from 'react'
import { followKeyboard, isWriting, keyboardInset } from './keyboard-inset.ts'

/**
 * Keeps a page that is not in use as high as it was, while a keyboard rises for another. It follows a keyboard down,
 * and lets go when it is in use and the keyboard has gone, or when a person writes in it.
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
      // Later, so that the keyboard is never without a follower in between.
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
