import { createRoot, type Root, type RootOptions } from 'react-dom/client'

/**
 * A root of React that is not told when an animation begins its next round. React listens for every event there is,
 * and for this one a browser would wake the page's thread several times a second while the mascot breathes.
 */
export function createQuietRoot(element: HTMLElement, options: RootOptions): Root {
  const listen = element.addEventListener.bind(element)
  element.addEventListener = (...wanted: Parameters<typeof listen>) => {
    if (wanted[0] !== 'animationiteration') listen(...wanted)
  }
  return createRoot(element, options)
}
