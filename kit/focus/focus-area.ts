import { moveFocus } from './focus-moved-by-key.ts'

/** It stays able to hold the focus only for as long as it has it: a click on its empty space is to change nothing. */
export function focusArea(area: HTMLElement): void {
  if (!area.hasAttribute('tabindex')) {
    area.tabIndex = -1
    area.style.outline = 'none'
    const leave = () => {
      // It stays where it is when the person only turns to another window.
      if (document.activeElement === area) return
      area.removeAttribute('tabindex')
      area.removeEventListener('blur', leave)
    }
    area.addEventListener('blur', leave)
  }
  moveFocus(area)
}
