import type { Edges } from '../../common/geometry.ts'
import { isTextField } from '../../focus/is-text-field.ts'
import { clamp } from '../../motion/clamp.ts'

/** Where in the window the selection or the caret of a text shows. */
export function selectionBounds(text: HTMLElement): Edges {
  const box = text.getBoundingClientRect()
  const found = isTextField(text) ? boundsInField(text, box) : boundsInPage(text)
  if (!found || found.bottom === found.top) return box
  const [left, right] = [found.left, found.right].map((x) => clamp(x, box.left, box.right))
  const [top, bottom] = [found.top, found.bottom].map((y) => clamp(y, box.top, box.bottom))
  return { left: left!, top: top!, right: right!, bottom: bottom! }
}

function boundsInPage(text: HTMLElement): Edges | undefined {
  const selection = getSelection()!
  if (!text.contains(selection.anchorNode)) return undefined
  return selection.getRangeAt(0).getBoundingClientRect()
}

/** A field doesn't tell, so its text is set once more for a moment. */
function boundsInField(field: HTMLInputElement | HTMLTextAreaElement, box: DOMRect): Edges {
  const isOneLine = field instanceof HTMLInputElement
  const { font, padding, textAlign, direction } = getComputedStyle(field)
  const twin = document.body.appendChild(document.createElement('div'))
  Object.assign(twin.style, {
    position: 'fixed',
    left: `${box.left - field.scrollLeft}px`,
    top: `${box.top - field.scrollTop}px`,
    boxSizing: 'border-box',
    width: `${field.clientWidth}px`,
    whiteSpace: isOneLine ? 'pre' : 'pre-wrap',
    overflowWrap: 'break-word',
    font,
    padding,
    textAlign,
    direction,
  })
  const shown = field.type === 'password' ? '•'.repeat(field.value.length) : field.value
  // The space gives the caret of an empty line a place.
  const node = twin.appendChild(new Text(`${shown} `))
  const range = new Range()
  range.setStart(node, field.selectionStart!)
  range.setEnd(node, field.selectionEnd!)
  const { left, top, right, bottom } = range.getBoundingClientRect()
  twin.remove()
  return isOneLine
    ? { left, right, top: box.top, bottom: box.bottom }
    : { left, right, top, bottom }
}
