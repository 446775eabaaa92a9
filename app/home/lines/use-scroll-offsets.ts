import { type RefObject, useLayoutEffect, useRef, useState } from 'react'

/** Keeps a scroll offset for each content that the element shows, by name. Content without a name starts at the top. */
export function useScrollOffsets(content: string | null): RefObject<HTMLElement | null> {
  const scroller = useRef<HTMLElement>(null)
  const [places] = useState(() => new Map<string, number>())
  useLayoutEffect(() => {
    if (content === null) return
    const element = scroller.current!
    const place = places.get(content)
    const remember = () => places.set(content, element.scrollTop)
    // In the next frame, a long list has measured its items.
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
