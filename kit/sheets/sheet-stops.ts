import { clamp } from '../motion/clamp.ts'

/** The space for a bottom sheet, in pixels. The height includes that of the on-screen keyboard. */
export interface SheetRoom {
  readonly width: number
  readonly height: number
  readonly keyboard: number
}

/** The heights at which a sheet rests (its detents), as shares of its room. */
const [lower, upper] = [0.5625, 0.9]

/** The pixels that always stay free above a sheet. */
const headroom = 10

/**
 * The two heights above the keyboard at which a sheet rests. Content that fills any room is infinitely high. A keyboard
 * first takes the empty room below short content, and only then lifts the sheet.
 */
export function stopsOf(room: SheetRoom, content: number): readonly [low: number, top: number] {
  const { height, keyboard } = room
  const stopAt = (detent: number) => {
    const wanted = clamp(content, lower * height, detent * height)
    const empty = Math.max(wanted - content, 0)
    const edge = Math.min(highestEdge(room), wanted + soft(keyboard - empty, empty / 2))
    return Math.max(edge - keyboard, 0)
  }
  return [stopAt(lower), stopAt(upper)]
}

/** How many pixels a sheet can be pulled beyond a stop. */
export function stretchAbove({ height, keyboard }: SheetRoom, stop: number): number {
  return clamp(height - headroom - keyboard - stop, 0, 100)
}

/** How far a sheet of this height has come from the lower detent to the upper one, from 0 to 1. */
export function reachOf(room: SheetRoom, height: number): number {
  return clamp((height / room.height - lower) / (upper - lower))
}

/**
 * While a sheet is low it floats over the page, a little smaller: how much, from 1 to 0, the gap around it, its scale,
 * and how high it then is in its own pixels.
 */
export function lookOf(room: SheetRoom, height: number) {
  const float = (1 - reachOf(room, height)) * (1 - clamp(room.keyboard / 120))
  const gap = 8 * float
  const scale = 1 - (2 * gap) / room.width
  return { float, gap, scale, extent: Math.max(height - gap, 0) / scale }
}

/** The highest position of a sheet's upper edge, in pixels above the end of the window. It rises with the keyboard. */
function highestEdge({ height, keyboard }: SheetRoom): number {
  const most = Math.max(height - headroom, 0)
  const spare = most - upper * height
  return most - soft(spare - keyboard, clamp(spare, 0, 120))
}

/** The value, or 0 in place of a negative one, with a smooth transition as wide as `blend` on either side. */
function soft(value: number, blend: number): number {
  if (value >= blend) return value
  return value <= -blend ? 0 : (value + blend) ** 2 / (4 * blend)
}
