import type { RefCallback } from 'react'
import './live-region.css'

let region: ShadowRoot | undefined
const holdRegion: RefCallback<HTMLElement> = (element) => {
  // A closed shadow root, so that whatever reads the document finds each text once.
  region = element?.attachShadow({ mode: 'closed' })
}

/** The live region in which screen readers find the texts of `announced` elements. The app's root has it; only banners have their own. */
export const LiveRegion = () => <div ref={holdRegion} className="live-region" aria-live="polite" />

/**
 * The `ref` of a text that a screen reader speaks when it comes, and whenever it changes: at once, or when its page can
 * be used again. A live region of its own would not do: browsers are silent about one that comes together with its text,
 * and speak all of a page again when a person comes back to it.
 */
export function announced(element: HTMLElement | null): (() => void) | undefined {
  if (!element) return
  let timer: ReturnType<typeof setTimeout>
  // An alert is read whole when it opens and gets the focus.
  const alert = element.closest('[role=alertdialog]')
  const isRead = alert && !alert.contains(document.activeElement)
  let latest = isRead ? textOf(element) : ''
  let wasCovered = false
  const tell = () => {
    const cover = element.closest('[inert], [aria-hidden=true]')
    if (cover) {
      wasCovered = true
      return changes.observe(cover, { attributeFilter: ['inert', 'aria-hidden'] })
    }
    const text = textOf(element)
    // Who comes back to a control hears its description with it.
    const isHeard =
      wasCovered && document.activeElement?.matches(`[aria-describedby~="${element.id}"]`)
    if (text !== '' && text !== latest && !isHeard) announce(text)
    wasCovered = false
    latest = text
  }
  const tellSoon = () => {
    clearTimeout(timer)
    // Of texts that follow each other quickly, only the last is worth hearing.
    timer = setTimeout(tell, 250)
  }
  const changes = new MutationObserver(tellSoon)
  changes.observe(element, { characterData: true, childList: true, subtree: true })
  tellSoon()
  return () => {
    clearTimeout(timer)
    changes.disconnect()
  }
}

/** A spinner or a placeholder has only a name. */
const textOf = (element: HTMLElement) => (element.ariaLabel ?? element.innerText).trim()

/** Has a screen reader speak a text that isn't on the page. */
export function announce(text: string): void {
  // Two places on a page may say the same.
  if (recent.has(text)) return
  recent.add(text)
  setTimeout(() => recent.delete(text), 500)
  // An element for each, as some browsers repeat all of a text that has grown.
  const line = document.createElement('p')
  line.textContent = text
  // After the focus has moved, which would interrupt the text.
  setTimeout(() => region?.append(line), 100)
  // Else it would be found at the end of the page. Some screen readers take seconds to read it.
  setTimeout(() => line.remove(), 5000)
}

const recent = new Set<string>()
