import { Followers } from '../common/followers.ts'
import { isTextField } from '../focus/is-text-field.ts'

// The browser makes the window lower for a keyboard on the screen, and doesn't say why. So it is taken for one when the
// window of a touch screen gets lower, and no narrower, while a person writes.
let whole = { width: 0, height: 0 }
let inset = 0
let isFloating = false
const followers = new Followers()
let listening: AbortController | undefined

/** How many pixels the keyboard has taken from the window. It is known while somebody follows it. */
export function keyboardInset(): number {
  return inset === 0 && isFloating ? innerHeight / 2 : inset
}

export function isKeyboardDocked(): boolean {
  return inset > 0
}

/** Tells of a keyboard that floats over the window, which counts as half of it, until the function it returns is called. */
export function floatKeyboard(): () => void {
  const tell = (floats: boolean) => {
    isFloating = floats
    followers.tell()
  }
  tell(true)
  return () => tell(false)
}

/** Calls back whenever the window has changed its size, until the function it returns is called. */
export function followKeyboard(listener: () => void): () => void {
  if (followers.isEmpty) listen()
  const unfollow = followers.add(listener)
  return () => {
    unfollow()
    if (followers.isEmpty) listening?.abort()
  }
}

/** Whether the element with the focus may have called for a keyboard. What is in a frame can't be seen. */
export function isWriting(): boolean {
  return isTextField(document.activeElement) || document.activeElement instanceof HTMLIFrameElement
}

function listen(): void {
  listening = new AbortController()
  const { signal } = listening
  whole = { width: innerWidth, height: innerHeight }
  inset = 0
  addEventListener('resize', () => measure(isKeyboard()), { signal })
  // A keyboard would have gone by then.
  const doubt = () => setTimeout(() => inset > 0 && !isWriting() && measure(false), 1000)
  addEventListener('focusout', doubt, { signal })
}

function isKeyboard(): boolean {
  if (navigator.maxTouchPoints === 0 || innerWidth !== whole.width) return false
  const taken = whole.height - innerHeight
  return taken > 0 && (isWriting() || taken <= inset)
}

function measure(isKeyboard: boolean): void {
  if (!isKeyboard) whole = { width: innerWidth, height: innerHeight }
  inset = whole.height - innerHeight
  followers.tell()
}
