import type { Edges } from '../../common/geometry.ts'
import { isTextField } from '../../focus/is-text-field.ts'
import { clamp } from '../../motion/clamp.ts'

/** Where in the window the selection or the caret of a text shows. */
export function selectionBounds(text: HTMLElement): Edges {
  const box = text.getBoundingClientRect()
  const found = measureSelection(text, (range) => range.getBoundingClientRect())
  if (!found || found.bottom === found.top) return box
  const [left, right] = [found.left, found.right].map((x) => clamp(x, box.left, box.right))
  const [top, bottom] = [found.top, found.bottom].map((y) => clamp(y, box.top, box.bottom))
  return { left: left!, top: top!, right: right!, bottom: bottom! }
}

/** Lends the selection of a text, if it has one, as a range that lies where it shows. */
export function measureSelection<Result>(
  text: HTMLElement,
  measure: (range: Range) => Result,
): Result | undefined {
  if (!isTextField(text)) {
    const selection = getSelection()!
    return text.contains(selection.anchorNode) ? measure(selection.getRangeAt(0)) : undefined
  }
  const twin = document.body.appendChild(twinOf(text))
  const range = new Range()
  range.setStart(twin.firstChild!, text.selectionStart!)
  range.setEnd(twin.firstChild!, text.selectionEnd!)
  const result = measure(range)
  twin.remove()
  return result
}

/** A field doesn't tell where its letters are, so they are set once more for a moment. */
function twinOf(field: HTMLInputElement | HTMLTextAreaElement): HTMLElement {
  const isOneLine = field instanceof HTMLInputElement
  const box = field.getBoundingClientRect()
  const { font, letterSpacing, color, padding, textAlign, direction } = getComputedStyle(field)
  // A sheet that floats is drawn smaller than it is laid out.
  const scale = box.width / field.offsetWidth
  const twin = document.createElement('div')
  Object.assign(twin.style, {
    position: 'fixed',
    left: `${box.left - scale * field.scrollLeft}px`,
    top: `${box.top - scale * field.scrollTop}px`,
    scale,
    transformOrigin: '0 0',
    boxSizing: 'border-box',
    width: `${field.clientWidth}px`,
    whiteSpace: isOneLine ? 'pre' : 'pre-wrap',
    overflowWrap: 'break-word',
    font,
    letterSpacing,
    color,
    padding,
    textAlign,
    direction,
  })
  if (isOneLine) twin.style.lineHeight = `${field.offsetHeight}px`
  const shown = field.type === 'password' ? '•'.repeat(field.value.length) : field.value
  // It gives the caret of an empty line a place.
  twin.append(`${shown}\u200b`)
  return twin
}
