import { isDisabled } from '../controls/use-disabling.ts'
import { isSelectKey } from '../focus/focus-moved-by-key.ts'
import { isTextField } from '../focus/is-text-field.ts'
import { followPress, isPrimaryPress } from './follow-press.ts'
import { controlAround, unpress } from './pressed.ts'
import { offsetBetween } from './velocity.ts'

/** People need longer than this to see what a press has opened, and to aim at it, but not for a double tap. */
const reactionMs = 350
/** In pixels. Two taps are a double tap only within this distance. */
const doubleTapSlop = 32

interface Press {
  /** The event that began the press. */
  readonly down: PointerEvent | KeyboardEvent
  readonly control: Element
  readonly name: string | null
  readonly leadsBack: boolean
  /** When the app had answered the press. Before that, nobody can have aimed at what the press has brought. */
  answeredAt: number
}

/**
 * Drops the second half of a double tap or a double Enter on another control than the first, if the first has brought
 * it there, the repeats of a held Enter, and presses on what a page's bar hides, until the function it returns is
 * called. The same control can be pressed as fast as one likes, and so can its neighbours. Listens on the window, in the
 * capture phase, so nothing in the page gets a dropped event.
 */
export function dropStrayPresses(): () => void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  let latest: Press | undefined
  let dropsClick = false

  // The app may answer late, as when it waits for a server. Impatient people press again until then.
  const changes = new MutationObserver(() => {
    if (!latest || isUnanswered(latest)) return
    changes.disconnect()
    noteAnswer(latest)
  })
  const note = (press: Press | undefined) => {
    latest = press
    changes.disconnect()
    if (!press) return
    noteAnswer(press)
    if (isUnanswered(press)) changes.observe(document, signsOfAnswer)
  }

  const press = (down: PointerEvent) => {
    dropsClick = false
    if (!isPrimaryPress(down)) return
    // A press that `drop` repeats begins a drag, also behind a bar.
    const isHidden = down.isTrusted && isBehindBar(down)
    if (isHidden || (latest && isStrayTap(down, latest))) return drop(down)
    note(undefined)
    const control = controlAround(down.target)
    if (!control) return
    const pressed = pressOn(control, down)
    followPress(down, {
      onEnd(lift) {
        if (lift && distanceBetween(down, lift) <= doubleTapSlop) note(pressed)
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
        note(undefined)
        down.target!.dispatchEvent(new PointerEvent(down.type, down))
        dropsClick = true
      },
      onEnd: () => pressing.abort(),
    })
  }

  const dropMouse = (event: MouseEvent) => {
    // A click with a `detail` of 0 comes from a key, a screen reader or the app itself.
    if (event.detail === 0) return
    if (!dropsClick) return latest && noteAnswer(latest)
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  const pressKey = (event: KeyboardEvent) => {
    const { target, repeat } = event
    // A person who still holds the key hasn't seen yet what it has opened.
    const isHeld = repeat && isSelectKey(event) && !(target instanceof HTMLTextAreaElement)
    if (isHeld || (latest && isStrayKey(event, latest))) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (!repeat) {
      const isPress = isSelectKey(event) || event.key === ' '
      note(isPress ? pressOn(target as Element, event) : undefined)
    }
  }

  addEventListener('keydown', pressKey, options)
  addEventListener('pointerdown', press, options)
  // A dropped press would still move the focus.
  addEventListener('mousedown', dropMouse, options)
  addEventListener('click', dropMouse, options)
  // A control that a person scrolls away is no answer to the press.
  addEventListener('wheel', () => changes.disconnect(), { ...options, passive: true })
  return () => {
    listening.abort()
    changes.disconnect()
  }
}

const pressOn = (control: Element, down: Press['down']): Press => ({
  down,
  control,
  name: control.ariaLabel,
  leadsBack: control.matches(wayBack),
  answeredAt: Infinity,
})

const signsOfAnswer = { subtree: true, childList: true, attributeFilter: ['inert', 'aria-label'] }

/** Whether the control is still there and does what it did, or nothing for now, as Connect while it says Connecting. */
function isUnanswered({ control, name }: Press): boolean {
  if (!control.isConnected || control.closest('[inert]')) return false
  return control.ariaLabel === name || isDisabled(control)
}

/** The timer fires after the event handlers of the press, also on a slow machine. */
function noteAnswer(press: Press): void {
  press.answeredAt = Infinity
  setTimeout(() => (press.answeredAt = performance.now()))
}

/** Whether a page's bar hides what lies here. Pointers go through the bar, so that the page also scrolls from there. */
function isBehindBar({ target, clientY }: PointerEvent): boolean {
  const bar = (target as Element).closest('.scaffold-body')?.previousElementSibling
  return !!bar && clientY < bar.getBoundingClientRect().bottom
}

function isStrayTap(down: PointerEvent, tap: Press): boolean {
  if (down.timeStamp - tap.answeredAt > reactionMs) return false
  if (!(tap.down instanceof PointerEvent)) return false
  if (distanceBetween(tap.down, down) > doubleTapSlop) return false
  const pressed = controlAround(down.target)
  // A button with a new name does something new, as when Connect has become Disconnect.
  if (pressed === tap.control) return pressed.ariaLabel !== tap.name
  const now = controlAround(document.elementFromPoint(tap.down.clientX, tap.down.clientY))
  return !isSame(tap, now) && !isSame(tap, pressed)
}

/** The Back button of the next page counts as the same control, and so does a row around the tapped button. */
function isSame({ control, leadsBack }: Press, other: Element | null): boolean {
  return other !== null && (other.contains(control) || (leadsBack && other.matches(wayBack)))
}

const wayBack = '.app-bar > .leading *'

function isStrayKey({ key, target, timeStamp }: KeyboardEvent, press: Press): boolean {
  const { control, name, down, answeredAt } = press
  if (!(down instanceof KeyboardEvent) || down.key !== key) return false
  if (timeStamp - answeredAt > reactionMs || isTextField(target)) return false
  if (target === control) return control.ariaLabel !== name
  // People who know a menu or dialog use its keys before they see it. What opens follows the control in the document.
  const place = control.compareDocumentPosition(target as Node)
  return !control.isConnected || (place & Node.DOCUMENT_POSITION_FOLLOWING) === 0
}

function distanceBetween(from: PointerEvent, to: PointerEvent): number {
  const { x, y } = offsetBetween(from, to)
  return Math.hypot(x, y)
}
