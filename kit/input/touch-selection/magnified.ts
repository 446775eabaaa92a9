import { isTextField } from '../../focus/is-text-field.ts'
import { measureSelection } from '../text-menu/selection-bounds.ts'
import { rangeAt, type SelectionEnd } from './ends.ts'

export const magnification = 1.25
/** The height of the text to paint, in pixels before magnification: enough for a loupe that overshoots. */
const height = 84
/** How many characters to paint before and after the caret: enough to fill the visible lines. */
const charactersAround = 150

/** Paints the lines around an end of the selection, as wide as the window: a page can't take a screenshot of itself. */
export function paintMagnified(canvas: HTMLCanvasElement, text: HTMLElement, end: SelectionEnd) {
  const scale = magnification * devicePixelRatio
  Object.assign(canvas, { width: scale * innerWidth, height: scale * height })
  canvas.style.width = `${magnification * innerWidth}px`
  canvas.style.background = colorBehind(text)
  const context = canvas.getContext('2d')!
  measureSelection(text, (selection) => {
    const caret = rangeAt(selection, end)
    const line = caret.getBoundingClientRect()
    context.scale(scale, scale)
    context.translate(0, (height - line.height) / 2 - line.y)
    context.fillStyle = getComputedStyle(text, '::selection').backgroundColor
    // As one shape, since the boxes of an element and of its text overlap.
    for (const box of selection.getClientRects()) context.rect(box.x, box.y, box.width, box.height)
    context.fill()
    const holder = isTextField(text) ? caret.startContainer.parentNode! : text
    const nodes = document.createTreeWalker(holder, NodeFilter.SHOW_TEXT)
    while (nodes.nextNode()) paintLetters(context, nodes.currentNode as Text, caret)
    context.fillStyle = getComputedStyle(text).caretColor
    context.fillRect(line.x - 1, line.y, 2, line.height)
  })
}

function paintLetters(context: CanvasRenderingContext2D, node: Text, caret: Range): void {
  const edge = caret.comparePoint(node, 0) < 0 ? node.length : 0
  const around = node === caret.startContainer ? caret.startOffset : edge
  const { font, color } = getComputedStyle(node.parentElement!)
  Object.assign(context, { font, fillStyle: color, direction: 'ltr' })
  const { fontBoundingBoxAscent: ascent } = context.measureText('')
  const from = Math.max(0, around - charactersAround)
  const letter = new Range()
  for (const { segment, index } of letters.segment(
    node.data.slice(from, around + charactersAround),
  )) {
    letter.setStart(node, from + index)
    letter.setEnd(node, from + index + segment.length)
    const { x, y } = letter.getBoundingClientRect()
    context.fillText(segment, x, y + ascent)
  }
}

const letters = new Intl.Segmenter()

function colorBehind(element: Element | null): string {
  if (!element) return 'canvas'
  const { backgroundColor } = getComputedStyle(element)
  return `linear-gradient(${backgroundColor} 0 0), ${colorBehind(element.parentElement)}`
}
