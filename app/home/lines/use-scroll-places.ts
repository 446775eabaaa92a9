import { type RefObject, useLayoutEffect, useRef, useState } from 'react'

/** Gives each of the contents that take turns in a scroller a place of its own. What has no name has none. */
export function useScrollPlaces(content: string | null): RefObject<HTMLElement | null> {
  const scroller = useRef<HTMLElement>(null)
  const [places] = useState(() => new Map<string, number>())
  useLayoutEffect(() => {
    if (content === null) return
    const element = scroller.current!
    const place = places.get(content)
    const remember = () => places.set(content, element.scrollTop)
    // By the next frame a long list has learnt how high its items are.
    const frame = requestAnimationFrame(() => {
      if (place !== undefined) element.scrollTop = place
      remember()
      element.addEventListener('scroll', remember)
    })
    return () => {
      cancelAnimationFrame(frame)
      element.removeEventListener('scroll', remember)
      element.scrollTop = 0
    }
  }, [content, places])
  return scroller
}
