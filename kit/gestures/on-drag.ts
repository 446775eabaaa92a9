/** A way on the screen in pixels, or a speed in pixels per second. */
export interface Offset {
  readonly x: number
  readonly y: number
}

interface DragTarget {
  /**
   * Whether a movement that begins in this direction drags the element. It is asked once for each press; after a no the
   * browser makes of the movement what it likes.
   */
  accepts(way: Offset, press: PointerEvent): boolean
  /** How far a finger goes before the element follows it. */
  fingerSlop?: number
  onStart?(): void
  /** With the way since the last move. */
  onMove(way: Offset): void
  onEnd(velocity: Offset): void
}

/** Lets an element be dragged with any pointer, until the function it returns is called. */
export function onDrag(element: HTMLElement, target: DragTarget): () => void {
  const listening = new AbortController()
  const { signal } = listening
  let drag: Drag | undefined
  let wasDragged = false

  const press = (event: PointerEvent) => {
    wasDragged = false
    if (!event.isPrimary || event.button !== 0 || isForTheTarget(event)) return
    drag = { press: event, moves: [event], isAccepted: false, isUnderWay: false }
  }

  const move = (event: PointerEvent) => {
    if (event.pointerId !== drag?.press.pointerId) return
    // Something within follows the pointer already, or it was let go elsewhere.
    if (event.defaultPrevented || event.buttons === 0) return end(still)
    const latest = drag.moves.at(-1)!
    const recent = drag.moves.filter((past) => isRecent(past, event))
    drag.moves = [...(recent.length > 0 ? recent : [latest]), event]
    const way = offsetBetween(drag.press, event)
    const distance = Math.hypot(way.x, way.y)
    const isMouse = event.pointerType === 'mouse'
    if (!drag.isAccepted) {
      if (distance < (isMouse ? 4 : 8)) return
      if (!target.accepts(way, drag.press)) return end(still)
      drag.isAccepted = true
    }
    event.preventDefault()
    if (drag.isUnderWay) return target.onMove(offsetBetween(latest, event))
    if (!isMouse && distance < (target.fingerSlop ?? 0)) return
    drag.isUnderWay = true
    wasDragged = true
    element.setPointerCapture(event.pointerId)
    target.onStart?.()
  }

  const release = (event: PointerEvent) => {
    if (event.pointerId !== drag?.press.pointerId) return
    end(event.type === 'pointerup' ? speedAt(event, drag.moves) : still)
  }

  const end = (velocity: Offset) => {
    const wasUnderWay = drag?.isUnderWay
    drag = undefined
    if (wasUnderWay) target.onEnd(velocity)
  }

  element.addEventListener('pointerdown', press, { signal })
  element.addEventListener('pointermove', move, { signal })
  element.addEventListener('pointerup', release, { signal })
  element.addEventListener('pointercancel', release, { signal })
  // Otherwise the browser scrolls, and cancels the pointer.
  const keepFromScrolling = (event: TouchEvent) => drag?.isAccepted && event.preventDefault()
  element.addEventListener('touchmove', keepFromScrolling, { signal, passive: false })
  // The click at the end of a drag is none. One from the keyboard has no count.
  const dropClick = (event: MouseEvent) => wasDragged && event.detail > 0 && event.stopPropagation()
  element.addEventListener('click', dropClick, { signal, capture: true })
  return () => listening.abort()
}

interface Drag {
  readonly press: PointerEvent
  /** The latest, from which the speed is known. */
  moves: readonly PointerEvent[]
  isAccepted: boolean
  isUnderWay: boolean
}

const still: Offset = { x: 0, y: 0 }

function offsetBetween(from: PointerEvent, to: PointerEvent): Offset {
  return { x: to.clientX - from.clientX, y: to.clientY - from.clientY }
}

function isRecent(past: PointerEvent, now: PointerEvent): boolean {
  return now.timeStamp - past.timeStamp < 100
}

function speedAt(release: PointerEvent, moves: readonly PointerEvent[]): Offset {
  const [first, last] = [moves[0]!, moves.at(-1)!]
  const seconds = (last.timeStamp - first.timeStamp) / 1000
  if (seconds === 0 || !isRecent(last, release)) return still
  const { x, y } = offsetBetween(first, last)
  return { x: x / seconds, y: y / seconds }
}

/** Whether the pressed thing itself follows the pointer: a slider, a field, or text that a mouse selects. */
function isForTheTarget({ target, pointerType }: PointerEvent): boolean {
  const pressed = target as Element
  return (
    pressed.closest('input, textarea, select, [contenteditable]') !== null ||
    (pointerType === 'mouse' && getComputedStyle(pressed).userSelect !== 'none')
  )
}
