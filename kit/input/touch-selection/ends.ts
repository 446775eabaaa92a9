import type { Offset } from '../../common/geometry.ts'
import { isEditable, isTextField } from '../../focus/is-text-field.ts'
import { clamp } from '../../motion/clamp.ts'
import { measureSelection } from '../text-menu/selection-bounds.ts'

/** What a handle holds: an end of a selection, or the caret of a field. */
export type SelectionEnd = 'start' | 'end' | 'caret'

/** Where the ends of a text's selection are in the window, each as high as its line. */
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

/** Brings an end to the letter nearest to a place in the window. It doesn't pass the other end. */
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

/** Puts the browser's own handles away: they go with a selection that it has drawn a frame without. */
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
