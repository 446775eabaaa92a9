import { elasticPressOf } from '../controls/press/elastic-press.ts'
import { followPress, isPrimaryPress } from '../gestures/follow-press.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import type { Popup } from './popup.ts'

/**
 * Opens a popup as soon as its anchor is pressed, and passes the pointer's moves on to it once the pointer slides, until
 * the function it returns is called. `open` returns undefined when nothing can be opened.
 */
export function openOnPress(anchor: HTMLElement, open: () => Popup | undefined): () => void {
  const listening = new AbortController()
  const { signal } = listening
  let popup: Popup | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let unfollow: (() => void) | undefined
  const forget = () => {
    clearTimeout(timer)
    unfollow?.()
  }

  const press = (down: PointerEvent) => {
    if (!isPrimaryPress(down)) return
    forget()
    popup = undefined
    const slop = down.pointerType === 'mouse' ? 1 : 18
    let hasSlid = false
    const claim = () => {
      clearTimeout(timer)
      popup ??= open()
      if (!popup) return
      popup.openedBy = down
      elasticPressOf(down.target as Element)?.release()
    }
    unfollow = followPress(down, {
      onMove(move) {
        hasSlid ||= Math.hypot(move.clientX - down.clientX, move.clientY - down.clientY) > slop
        if (!popup) return hasSlid ? forget() : undefined
        // Keeps elements around the anchor from being dragged (see `onDrag`).
        move.preventDefault()
        if (hasSlid) popup.carried?.onSlide(move)
      },
      onEnd(lift) {
        if (lift) claim()
        clearTimeout(timer)
        if (hasSlid) popup?.carried?.onRelease(lift)
      },
    })
    // In something that scrolls, the press may still become a scroll: waits a moment.
    const scrolls = (axis: 'x' | 'y') => scrollerAround(anchor, axis, document.body)
    if (scrolls('y') ?? scrolls('x')) timer = setTimeout(claim, 100)
    else claim()
  }

  // Else the browser would scroll, move the focus, or click on the popup that is now under the finger.
  const keepFromBrowser = (event: Event) => popup && event.cancelable && event.preventDefault()
  for (const type of ['touchmove', 'touchend', 'mousedown', 'contextmenu']) {
    anchor.addEventListener(type, keepFromBrowser, { signal, passive: false })
  }
  anchor.addEventListener('pointerdown', press, { signal })
  return () => {
    listening.abort()
    forget()
  }
}
