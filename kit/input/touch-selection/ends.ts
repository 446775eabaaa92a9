import type { Offset } from '../../common/geometry.ts'
import { isEditable, isTextField } from '../../focus/is-text-field.ts'
import { clamp } from '../../motion/clamp.ts'
import { measureSelection } from '../text-menu/selection-bounds.ts'

/** What a handle moves: an end of a selection, or the caret of a field. */
export type SelectionEnd = 'start' | 'end' | 'caret'

/** The places of a selection's ends in the window, each as high as its line. */
export function selectionEnds(text: HTMLElement): Map<SelectionEnd, DOMRect> {
  const ends = measureSelection(text, (range) => {
    const names: SelectionEnd[] = range.collapsed ? ['caret'] : ['start', 'end']
    return names.map((name) => [name, rangeAt(range, name).getBoundingClientRect()] as const)
  })
  return new Map(ends?.filter(([name]) => name !== 'caret' || isEditable(text)))
}

export function rangeAt(selection: Range, end: SelectionEnd): Range {
  const range = selection.cloneRange()
  range.collapse(end === 'start')
  return range
}

/** Moves an end to the character nearest to a place in the window, but not past the other end. */
export function moveEnd(text: HTMLElement, end: SelectionEnd, place: Offset): void {
  const { left, top, right, bottom } = text.getBoundingClientRect()
  const [x, y] = [clamp(place.x, left + 1, right - 1), clamp(place.y, top + 1, bottom - 1)]
  text.scrollBy(place.x - x, place.y - y)
  const found = document.caretPositionFromPoint(x, y)
  if (!found || !text.contains(found.offsetNode)) return
  if (isTextField(text)) {
    const from = end === 'end' ? text.selectionStart! : found.offset
    const to = end === 'start' ? text.selectionEnd! : found.offset
    if (from < to || end === 'caret') text.setSelectionRange(from, to)
    return
  }
  const range = getSelection()!.getRangeAt(0).cloneRange()
  range[end === 'start' ? 'setStart' : 'setEnd'](found.offsetNode, found.offset)
  if (!range.collapsed) select(range)
}

/** Hides the browser's own selection handles by removing the selection for a frame. */
export async function selectAnew(text: HTMLElement): Promise<void> {
  const restore = measureSelection(text, (range) => {
    if (!isTextField(text)) return () => select(range)
    const { selectionStart, selectionEnd } = text
    return () => text.setSelectionRange(selectionStart, selectionEnd)
  })
  if (!restore) return
  getSelection()!.removeAllRanges()
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  restore()
}

function select(range: Range): void {
  const selection = getSelection()!
  selection.removeAllRanges()
  selection.addRange(range)
}
