import type { Edges } from '../../common/geometry.ts'
import { isTextField } from '../../focus/is-text-field.ts'
import { clamp } from '../../motion/clamp.ts'

/** The bounds of a text's selection or caret in the window. */
export function selectionBounds(text: HTMLElement): Edges {
  const box = text.getBoundingClientRect()
  const found = measureSelection(text, (range) => range.getBoundingClientRect())
  if (!found || found.bottom === found.top) return box
  const [left, right] = [found.left, found.right].map((x) => clamp(x, box.left, box.right))
  const [top, bottom] = [found.top, found.bottom].map((y) => clamp(y, box.top, box.bottom))
  return { left: left!, top: top!, right: right!, bottom: bottom! }
}

/** Calls `measure` with a range at the place of a text's selection. Returns undefined without a selection. */
export function measureSelection<Result>(
  text: HTMLElement,
  measure: (range: Range) => Result,
): Result | undefined {
  if (!isTextField(text)) {
    const selection = getSelection()!
    return text.contains(selection.anchorNode) ? measure(selection.getRangeAt(0)) : undefined
  }
  const copy = document.body.appendChild(copyOf(text))
  const range = new Range()
  range.setStart(copy.firstChild!, text.selectionStart!)
  range.setEnd(copy.firstChild!, text.selectionEnd!)
  const result = measure(range)
  copy.remove()
  return result
}

/** Copies a field to measure its text, since browsers don't expose where the characters of a field are. */
function copyOf(field: HTMLInputElement | HTMLTextAreaElement): HTMLElement {
  const isOneLine = field instanceof HTMLInputElement
  const box = field.getBoundingClientRect()
  const { font, letterSpacing, color, padding, textAlign, direction } = getComputedStyle(field)
  // A sheet that floats is drawn smaller than it is laid out.
  const scale = box.width / field.offsetWidth
  const copy = document.createElement('div')
  Object.assign(copy.style, {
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
  if (isOneLine) copy.style.lineHeight = `${field.offsetHeight}px`
  const shown = field.type === 'password' ? '•'.repeat(field.value.length) : field.value
  // A zero-width space, so that the caret of an empty line has a position.
  copy.append(`${shown}\u200b`)
  return copy
}
