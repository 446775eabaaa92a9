import { type RefObject, useLayoutEffect } from 'react'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { useRoute } from './route-context.ts'

/** Binds the styles of an element to the presence of the current route. `stylesAt` has to stay the same function. */
export function usePresenceStyles(
  element: RefObject<HTMLElement | null>,
  stylesAt: (presence: number) => Record<string, string>,
): void {
  const { presence } = useRoute().route
  useLayoutEffect(
    () => followWithStyles(element.current!, presence, stylesAt),
    [element, presence, stylesAt],
  )
}

export const fadingIn = (presence: number) => ({ opacity: `${presence}` })

/** From the right, or from the left where text runs from right to left. */
export const slidingIn = (presence: number) => ({
  translate: `calc(var(--toward-end) * ${(1 - presence) * 100}%)`,
})
