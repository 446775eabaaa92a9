import { elasticPressOf } from '../controls/press/elastic-press.ts'
import { followPress, isPrimaryPress } from '../gestures/follow-press.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { selectionClick } from '../gestures/selection-click.ts'
import type { MenuState } from './menu-state.ts'
import type { Popup } from './popup.ts'

/**
 * Lets a pointer slide over the rows of a menu and pick the one where it is lifted, until the function it returns is
 * called. Resting on the row of a submenu opens or closes it. The press that opened the popup can do the same.
 */
export function followMenuPresses(box: HTMLElement, menu: MenuState, popup: Popup): () => void {
  const listening = new AbortController()
  const { signal } = listening
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The row that is picked when the pointer is lifted. Undefined when resting on it has already picked it. */
  let offered: HTMLElement | undefined
  let unfollow: (() => void) | undefined

  const rowAt = ({ clientX, clientY }: PointerEvent) => {
    const row = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('.menu-row')
    return row && box.contains(row) && row.ariaDisabled !== 'true' ? row : undefined
  }
  const hold = (row: HTMLElement | undefined) => {
    clearTimeout(timer)
    offered = row
    menu.hold(row?.dataset.path)
    if (!row?.ariaHasPopup || menu.view.isFolding) return
    timer = setTimeout(() => {
      offered = undefined
      selectionClick()
      row.click()
    }, 400)
  }
  const slide = (move: PointerEvent) => {
    const row = rowAt(move)
    if (row?.dataset.path === menu.view.held) return
    if (row) selectionClick()
    hold(row)
  }
  const end = (lift: PointerEvent | undefined) => {
    const row = lift && !popup.isPartOfOpening(lift) ? offered : undefined
    unfollow?.()
    unfollow = undefined
    hold(undefined)
    row?.click()
  }

  const press = (down: PointerEvent) => {
    if (!isPrimaryPress(down) || !(down.target as Element).closest('.menu-row')) return
    unfollow?.()
    hold(rowAt(down))
    unfollow = followPress(down, { onMove: slide, onEnd: end })
  }
  const keepFromBrowser = (event: TouchEvent) => {
    const pressed = event.target as Element
    // The click would reach the page, which can be used again as soon as a row is picked.
    const isOurs =
      event.type === 'touchend' ? pressed.closest('.menu-row') : !scrollerAround(pressed, 'y', box)
    if (isOurs && event.cancelable) event.preventDefault()
  }
  box.addEventListener('pointerdown', press, { signal })
  box.addEventListener('scroll', () => unfollow && end(undefined), { signal, capture: true })
  box.addEventListener('touchmove', keepFromBrowser, { signal, passive: false })
  box.addEventListener('touchend', keepFromBrowser, { signal, passive: false })
  // Keeps a pointer from moving the focus.
  for (const type of ['mousedown', 'contextmenu']) {
    box.addEventListener(type, (event) => event.preventDefault(), { signal })
  }

  let isPressing = false
  popup.carried = {
    onSlide(move) {
      if (!isPressing && !popup.hasPlatter) {
        isPressing = true
        elasticPressOf(box)?.press(move)
      }
      elasticPressOf(box)?.drag(move)
      slide(move)
    },
    onRelease(lift) {
      isPressing = false
      elasticPressOf(box)?.release()
      end(lift)
    },
  }

  return () => {
    listening.abort()
    unfollow?.()
    clearTimeout(timer)
    popup.carried = undefined
  }
}
