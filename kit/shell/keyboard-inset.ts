import { Followers } from '../common/followers.ts'
import { isTextField } from '../focus/is-text-field.ts'

// Browsers make the window lower for an on-screen keyboard without saying why. So a keyboard is assumed when the
// window of a touch screen gets lower, and no narrower, while a person writes.
let whole = { width: 0, height: 0 }
let inset = 0
let isFloating = false
const followers = new Followers()
let listening: AbortController | undefined

/** The height of the on-screen keyboard in pixels. It is known only while `followKeyboard` has a listener. */
export function keyboardInset(): number {
  return inset === 0 && isFloating ? innerHeight / 2 : inset
}

export function isKeyboardDocked(): boolean {
  return inset > 0
}

/** Reports a keyboard that floats over half of the window, until the function it returns is called. */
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

/** Whether the focused element may have opened a keyboard. In an iframe it can't be known, so any counts. */
export function isWriting(): boolean {
  return isTextField(document.activeElement) || document.activeElement instanceof HTMLIFrameElement
}

function listen(): void {
  listening = new AbortController()
  const { signal } = listening
  whole = { width: innerWidth, height: innerHeight }
  inset = 0
  addEventListener('resize', () => measure(isKeyboard()), { signal })
  // A keyboard would have closed by then, so the window has been resized.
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
