import { type RefObject, useEffect, useEffectEvent } from 'react'
import { useIsPageActive } from '../../../kit/shell/page-activity.ts'

/** Makes Ctrl+F focus the search field within an element and select its text, unless its page is covered. */
export function useFindKeys(place: RefObject<HTMLElement | null>, open?: () => void): void {
  const isActive = useIsPageActive()
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (!isFind(event) || !place.current || place.current.closest('[inert]')) return
    event.preventDefault()
    open?.()
    const field = place.current.querySelector('input')
    field?.focus()
    field?.select()
  })
  useEffect(() => {
    if (!isActive) return
    const listener = (event: KeyboardEvent) => press(event)
    addEventListener('keydown', listener)
    return () => removeEventListener('keydown', listener)
  }, [isActive])
}

function isFind({ key, code, ctrlKey, shiftKey, altKey, metaKey }: KeyboardEvent): boolean {
  if (!ctrlKey || shiftKey || altKey || metaKey) return false
  // On keyboards without Latin letters, the key's position counts.
  return /^[a-z]$/i.test(key) ? key.toLowerCase() === 'f' : code === 'KeyF'
}
