import { type RefObject, useEffect, useEffectEvent } from 'react'
import { useIsPageActive } from '../../../kit/shell/page-activity.ts'

/** Takes Ctrl+F for the search within an element while nothing lies over its page, and selects what is written there. */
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
  // A keyboard without Latin letters has it in the same place.
  return /^[a-z]$/i.test(key) ? key.toLowerCase() === 'f' : code === 'KeyF'
}
