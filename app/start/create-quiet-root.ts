import { createRoot, type Root, type RootOptions } from 'react-dom/client'

/**
 * Creates a React root without a listener for `animationiteration`. React listens for all events, and with this one,
 * the mascot's animation would wake the page's main thread several times a second.
 */
export function createQuietRoot(element: HTMLElement, options: RootOptions): Root {
  const listen = element.addEventListener.bind(element)
  element.addEventListener = (...wanted: Parameters<typeof listen>) => {
    if (wanted[0] !== 'animationiteration') listen(...wanted)
  }
  return createRoot(element, options)
}
