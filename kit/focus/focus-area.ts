import { moveFocus } from './focus-moved-by-key.ts'

/** Focuses an area, which is focusable only until the focus moves on: a click on its empty space must not focus it. */
export function focusArea(area: HTMLElement): void {
  if (!area.hasAttribute('tabindex')) {
    area.tabIndex = -1
    area.style.outline = 'none'
    const leave = () => {
      // A switch to another window also fires `blur`, but leaves the focus where it is.
      if (document.activeElement === area) return
      area.removeAttribute('tabindex')
      area.removeEventListener('blur', leave)
    }
    area.addEventListener('blur', leave)
  }
  moveFocus(area)
}
