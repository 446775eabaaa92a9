import type { Offset } from '../common/geometry.ts'
import { isTextField } from '../focus/is-text-field.ts'
import { controlAround, isForThePressed, unpress } from './pressed.ts'
import { offsetBetween, speedAt, still, withMove } from './velocity.ts'

interface DragTarget {
  /**
   * Whether a movement that begins in this direction drags the element. Called once for each press. After false the
   * browser handles the movement, for instance by scrolling.
   */
  accepts(way: Offset, press: PointerEvent): boolean
  /** How many pixels a finger moves before the element follows it. */
  fingerSlop?: number
  /** Leaves fingers to the browser, which then need not wait for the page before it scrolls. */
  isForMouseOnly?: boolean
  onStart?(): void
  /** `way` is the distance since the last move. */
  onMove(way: Offset): void
  onEnd(velocity: Offset, press: PointerEvent): void
}

/**
 * Lets an element be dragged with any pointer, until the function it returns is called. Of nested elements, the
 * innermost that accepts gets the drag.
 */
export function onDrag(element: HTMLElement, target: DragTarget): () => void {
  const listening = new AbortController()
  const { signal } = listening
  let drag: Drag | undefined
  let wasDragged = false

  const press = (event: PointerEvent) => {
    if (!event.isPrimary) return
    end(still)
    wasDragged = false
    if (event.button !== 0 || isForThePressed(event)) return
    if (target.isForMouseOnly && event.pointerType !== 'mouse') return
    const following = new AbortController()
    drag = { press: event, following, moves: [event], isAccepted: false, isUnderWay: false }
    // On the window, since the pointer may leave the element, or something may cover it.
    const options = { signal: following.signal }
    addEventListener('pointermove', move, options)
    addEventListener('pointerup', release, { ...options, capture: true })
    addEventListener('pointercancel', release, { ...options, capture: true })
    if (event.pointerType !== 'mouse') return
    addEventListener('dragstart', (start) => start.preventDefault(), options)
    addEventListener('selectstart', selectNothing, options)
  }

  const move = (event: PointerEvent) => {
    if (event.pointerId !== drag?.press.pointerId) return
    // The button was released outside the window.
    if (event.buttons === 0) return end(still)
    const latest = drag.moves.at(-1)!
    drag.moves = withMove(drag.moves, event)
    if (drag.isUnderWay) {
      event.preventDefault()
      return target.onMove(offsetBetween(latest, event))
    }
    // Something within follows the pointer already, or the press has opened something.
    if (event.defaultPrevented || isCovered(element)) return end(still)
    const way = offsetBetween(drag.press, event)
    const distance = Math.hypot(way.x, way.y)
    const isMouse = event.pointerType === 'mouse'
    const clickSlop = controlAround(drag.press.target) ? 10 : 0
    if (!drag.isAccepted) {
      // A finger's drag must be accepted early: after more pixels, the browser has begun to scroll.
      if (distance < (isMouse ? Math.max(clickSlop, 4) : 8)) return
      if (!target.accepts(way, drag.press)) return end(still)
      drag.isAccepted = true
    }
    event.preventDefault()
    if (!isMouse && distance < Math.max(clickSlop, target.fingerSlop ?? 0)) return
    drag.isUnderWay = true
    wasDragged = true
    element.setPointerCapture(event.pointerId)
    unpress(drag.press, drag.following.signal)
    target.onStart?.()
  }

  const release = (event: PointerEvent) => {
    if (event.pointerId !== drag?.press.pointerId) return
    end(event.type === 'pointerup' ? speedAt(event, drag.moves) : still)
  }

  const end = (velocity: Offset) => {
    const ended = drag
    drag = undefined
    ended?.following.abort()
    if (ended?.isUnderWay) target.onEnd(velocity, ended.press)
  }

  element.addEventListener('pointerdown', press, { signal })
  if (!target.isForMouseOnly) {
    // Keeps the browser from scrolling, which would cancel the pointer.
    const keepFromScrolling = (event: TouchEvent) =>
      drag?.isAccepted && event.cancelable && event.preventDefault()
    element.addEventListener('touchmove', keepFromScrolling, { signal, passive: false })
  }
  const dropClick = (event: MouseEvent) => {
    // Drops the browser's click at the end of a drag. A click by keyboard has a `detail` of 0.
    if (!wasDragged || event.detail === 0) return
    event.stopPropagation()
    event.preventDefault()
  }
  element.addEventListener('click', dropClick, { signal, capture: true })
  return () => {
    listening.abort()
    drag?.following.abort()
  }
}

/** Whether something has opened over the element, or it is closing. A running drag must then have no effect. */
export function isCovered(element: Element): boolean {
  return element.closest('[inert]') !== null
}

interface Drag {
  readonly press: PointerEvent
  readonly following: AbortController
  /** The latest moves, from which the velocity is calculated. */
  moves: readonly PointerEvent[]
  isAccepted: boolean
  isUnderWay: boolean
}

/** Lets a press beside text clear the selection, but not begin one. */
function selectNothing(start: Event): void {
  start.preventDefault()
  if (!isTextField(document.activeElement)) getSelection()?.removeAllRanges()
}
