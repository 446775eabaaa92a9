import { breakLines } from './lines.ts'

/** Returns a function that fits a text into a width, and measures its height before it is drawn. */
export const typesetter =
  (pen: CanvasRenderingContext2D, family: string) =>
  (text: string, look: TextLook, room: number) => {
    const { minSize = look.size, line, color, weight = 400, spacing = 0, maxLines } = look
    const take = (size: number) => {
      pen.font = `${weight} ${size}px ${family}`
      pen.letterSpacing = `${spacing}px`
    }
    const fits = (line: string) => pen.measureText(line).width <= room
    take(look.size)
    const widest = Math.max(...text.split('\n').map((line) => pen.measureText(line).width))
    const unbroken = Math.min(look.size, Math.floor((2 * look.size * room) / widest) / 2)
    const size = unbroken >= minSize ? unbroken : look.size
    take(size)
    const lines = breakLines(text, fits, maxLines)
    const draw = (left: number, top: number) => {
      take(size)
      pen.fillStyle = color
      pen.textBaseline = 'middle'
      for (const [index, words] of lines.entries())
        pen.fillText(words, left, top + (index + 0.5) * line)
    }
    return { height: lines.length * line, draw }
  }

export type Typesetter = ReturnType<typeof typesetter>

interface TextLook {
  readonly size: number
  /** The text shrinks down to this size if that avoids a line break. */
  readonly minSize?: number
  readonly line: number
  readonly color: string
  readonly weight?: number
  readonly spacing?: number
  readonly maxLines?: number
}
