import { type RefObject, useLayoutEffect, useRef } from 'react'
import { type KeptFocus, keepFocus } from './keep-focus-within.ts'

/** Keeps the focus within a page. `restore` of what it returns focuses the control that had it last. */
export function useKeptFocus(
  page: RefObject<HTMLElement | null>,
  lastResort?: RefObject<HTMLElement | null>,
): RefObject<KeptFocus | undefined> {
  const kept = useRef<KeptFocus>(undefined)
  useLayoutEffect(() => {
    const area = page.current!
    kept.current = keepFocus(area, () => lastResort?.current ?? area)
    return kept.current.stop
  }, [page, lastResort])
  return kept
}
