import { isSelectKey } from '../focus/focus-moved-by-key.ts'
import { followPress, isPrimaryPress } from './follow-press.ts'
import { controlAround, unpress } from './pressed.ts'
import { offsetBetween } from './velocity.ts'

/** Two taps within this time and this distance (in pixels) are a double tap. */
const doubleTapMs = 500
const doubleTapSlop = 32

interface Tap {
  readonly down: PointerEvent
  readonly control: Element
  readonly name: string | null
  readonly leadsBack: boolean
  /** When the app had handled the tap. Before that, nobody can have aimed at what the tap has opened. */
  answeredAt: number
}

/**
 * Drops the second half of a double tap when the first has brought another control under the pointer, and the repeats of
 * a held Enter, until the function it returns is called. The same control can be tapped as fast as one likes, and so can
 * its neighbours. It listens on the window, in the capture phase, so nothing in the page gets a dropped event.
 */
export function dropStrayPresses(): () => void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  let tap: Tap | undefined
  let dropsClick = false

  const press = (down: PointerEvent) => {
    dropsClick = false
    if (!isPrimaryPress(down)) return
    if (tap && isStray(down, tap)) return drop(down)
    tap = undefined
    const control = controlAround(down.target)
    if (!control) return
    const name = control.ariaLabel
    const leadsBack = control.matches(wayBack)
    followPress(down, {
      onEnd(lift) {
        if (!lift || distanceBetween(down, lift) > doubleTapSlop) return
        tap = { down, control, name, leadsBack, answeredAt: Infinity }
        awaitAnswer(tap)
      },
    })
  }

  const drop = (down: PointerEvent) => {
    down.stopImmediatePropagation()
    dropsClick = true
    const pressing = new AbortController()
    unpress(down, pressing.signal)
    const unfollow = followPress(down, {
      onMove(move) {
        if (distanceBetween(down, move) < 8) return
        // A drag is no second tap: repeats its `pointerdown`, for the element that is there now.
        unfollow()
        pressing.abort()
        tap = undefined
        down.target!.dispatchEvent(new PointerEvent(down.type, down))
        dropsClick = true
      },
      onEnd: () => pressing.abort(),
    })
  }

  const dropMouse = (event: MouseEvent) => {
    // A click with a `detail` of 0 comes from a key, a screen reader or the app itself.
    if (event.detail === 0) return
    if (!dropsClick) return tap && awaitAnswer(tap)
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  const dropHeldKey = (event: KeyboardEvent) => {
    // A person who still holds the key hasn't seen yet what it has opened.
    if (!event.repeat || !isSelectKey(event) || event.target instanceof HTMLTextAreaElement) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  addEventListener('keydown', dropHeldKey, options)
  addEventListener('pointerdown', press, options)
  // A dropped press would still move the focus.
  addEventListener('mousedown', dropMouse, options)
  addEventListener('click', dropMouse, options)
  return () => listening.abort()
}

/** The timer fires after the tap's event handlers, also on a slow machine. */
function awaitAnswer(tap: Tap): void {
  tap.answeredAt = Infinity
  setTimeout(() => (tap.answeredAt = performance.now()))
}

function isStray(down: PointerEvent, tap: Tap): boolean {
  if (down.timeStamp - tap.answeredAt > doubleTapMs) return false
  if (distanceBetween(tap.down, down) > doubleTapSlop) return false
  const pressed = controlAround(down.target)
  // With another name it does something else, as Connect does once it says Disconnect.
  if (pressed === tap.control) return pressed.ariaLabel !== tap.name
  const now = controlAround(document.elementFromPoint(tap.down.clientX, tap.down.clientY))
  return !isSame(tap, now) && !isSame(tap, pressed)
}

/** The Back button of the next page counts as the same control, and so does a row around the tapped button. */
function isSame({ control, leadsBack }: Tap, other: Element | null): boolean {
  return other !== null && (other.contains(control) || (leadsBack && other.matches(wayBack)))
}

const wayBack = '.app-bar > .leading *'

function distanceBetween(from: PointerEvent, to: PointerEvent): number {
  const { x, y } = offsetBetween(from, to)
  return Math.hypot(x, y)
}
