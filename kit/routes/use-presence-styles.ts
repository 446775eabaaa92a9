import { type RefObject, useLayoutEffect } from 'react'
import { followWithStyles } from '../motion/follow-with-styles.ts'
import { useRoute } from './route-context.ts'

/** Keeps the styles of an element in step with how far the route around has come. `stylesAt` stays the same function. */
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

/** From the side on which lines end. */
export const slidingIn = (presence: number) => ({
  translate: `calc(var(--toward-end) * ${(1 - presence) * 100}%)`,
})
