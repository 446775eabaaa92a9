import { followKeyboard, keyboardInset } from '../shell/keyboard-inset.ts'
import { isSelectKey } from './focus-moved-by-key.ts'
import { isEditable } from './is-text-field.ts'

/**
 * Keeps the on-screen keyboard closed while a remote control only passes through fields, until the function it returns
 * is called. The select key opens it.
 */
export function holdKeyboard(): () => void {
  const { virtualKeyboard } = navigator as { virtualKeyboard?: { show(): void } }
  const visited = new WeakSet<Element>()
  let lastInputWasKey = false
  let isRequested = false

  const enter = ({ target: field }: FocusEvent) => {
    isRequested = false
    if (!isEditable(field)) return
    const isUntouched = !visited.has(field) && field.selectionEnd === 0
    visited.add(field)
    if (!lastInputWasKey || keyboardInset() > 0) return
    field.setAttribute(policy, 'manual')
    if (isUntouched) field.setSelectionRange(field.value.length, field.value.length)
  }
  const takeKey = (event: KeyboardEvent) => {
    lastInputWasKey = true
    const { target: field } = event
    const isUp = isRequested || keyboardInset() > 0
    if (!virtualKeyboard || isUp || !isSelectKey(event) || !isEditable(field)) return
    event.preventDefault()
    event.stopPropagation()
    isRequested = true
    field.setAttribute(policy, 'manual')
    virtualKeyboard.show()
  }
  const letGo = ({ target }: Event) => (target as Element).removeAttribute(policy)

  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  addEventListener('focusin', enter, options)
  addEventListener('keydown', takeKey, options)
  addEventListener('focusout', letGo, options)
  addEventListener('pointerdown', letGo, options)
  addEventListener('pointerdown', () => (lastInputWasKey = false), options)
  // After a person has closed the keyboard, the select key opens it again.
  const unfollow = followKeyboard(() => (isRequested &&= keyboardInset() > 0))
  return () => {
    listening.abort()
    unfollow()
  }
}

const policy = 'virtualkeyboardpolicy'
