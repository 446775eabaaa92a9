import { onEachFrame } from '../motion/frame-loop.ts'
import { floatKeyboard, followKeyboard, isKeyboardDocked } from '../shell/keyboard-inset.ts'
import { isTextField } from './is-text-field.ts'

/**
 * Makes room for an on-screen keyboard that covers the page, as if it took the lower half, and keeps the focused field
 * in view, until the function it returns is called.
 */
export function makeRoomForKeyboard(): () => void {
  const { style } = document.documentElement
  const inset = () => style.setProperty('--floating-keyboard', isKeyboardDocked() ? null : '50dvh')
  const unfollow = followKeyboard(inset)
  const sink = floatKeyboard()

  // Sheets and dialogs take some frames to make room for the keyboard.
  let frames = 0
  const stopRevealing = onEachFrame(() => {
    if (isTextField(document.activeElement)) reveal(document.activeElement)
    if (++frames > 30) stopRevealing()
  })
  return () => {
    stopRevealing()
    unfollow()
    style.removeProperty('--floating-keyboard')
    sink()
  }
}

function reveal(field: HTMLElement): void {
  field.style.scrollMargin = '20px'
  field.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  field.style.scrollMargin = ''
}
