/*
 * Computes where the scan window, the hint and the flashlight button go, as plain arithmetic on
 * the measured room. `scanLayout` works out two complete arrangements and keeps one of them. Both
 * use `fitScanWindow` for the square and then hang the hint below it.
 */
import type { Box } from '../../../kit/common/geometry.ts'

export interface ScanLayout {
  /** The square in which the code is to be held. */
  readonly window: Box
  readonly hint: Box
  readonly torch: Box
}

/** The space for the overlay, and the height of the two-line hint, in pixels. */
export interface ScanRoom {
  readonly width: number
  readonly height: number
  readonly hintHeight: number
}

/** Puts the flashlight button below the scan window, or beside it if that allows a larger window. */
export function scanLayout(room: ScanRoom): ScanLayout {
  const [below, beside] = [torchBelow(room), torchBeside(room)]
  // On a tie the button stays below: in 1600 by 1000 both windows reach the limit of 400.
  return beside.window.width > below.window.width ? beside : below
}

/**
 * Takes the first radius that is at most a third of the width, so the list must stay in descending
 * order. A width of 50 gives 16, and one below 12 gives 0.
 */
export const cornerRadius = ({ width }: Box): number =>
  [28, 24, 20, 16, 8, 4].find((radius) => radius <= width / 3) ?? 0

const torchSide = 64
const barHeight = 72
const hintGap = 24

function torchBelow(room: ScanRoom): ScanLayout {
  const top = room.height - 48 - torchSide
  const window = fitScanWindow(room, barHeight, top - 16 - hintGap - room.hintHeight, room.width)
  const torch = square((room.width - torchSide) / 2, top, torchSide)
  return { window, hint: hintBelow(window, 32, room), torch }
}

function torchBeside(room: ScanRoom): ScanLayout {
  // Kept free on both sides, though the button needs just one, so that the window stays centred.
  const margin = 24 + torchSide + 16
  const lowest = room.height - 16 - hintGap - room.hintHeight
  const window = fitScanWindow(room, 16, lowest, room.width - 2 * margin)
  const top = Math.max(barHeight, window.top + (window.height - torchSide) / 2)
  // A button that reaches down into the hint's row would cover the text, so the hint then gets the
  // wide margin of 104 instead of 32.
  const isAboveHint = top + torchSide <= window.top + window.height + hintGap
  const torch = square(room.width - 24 - torchSide, top, torchSide)
  return { window, hint: hintBelow(window, isAboveHint ? 32 : margin, room), torch }
}

function fitScanWindow({ width, height }: ScanRoom, top: number, bottom: number, widest: number) {
  // Too little room makes `bottom - top` or `widest` negative; the outer `max` turns that into an
  // empty square.
  const side = Math.max(0, Math.min(400, 0.67 * Math.min(width, height), bottom - top, widest))
  // Centred vertically unless that passes `bottom`. In 800 by 360 with a hint of 40, the centre
  // would put the top at 59.4, but 280 - 241.2 moves it up to 38.8.
  return square(
    (width - side) / 2,
    Math.max(top, Math.min((height - side) / 2, bottom - side)),
    side,
  )
}

const hintBelow = (window: Box, margin: number, { width, hintHeight }: ScanRoom): Box => ({
  left: margin,
  top: window.top + window.height + hintGap,
  width: Math.max(0, width - 2 * margin),
  height: hintHeight,
})

const square = (left: number, top: number, side: number): Box => ({
  left,
  top,
  width: side,
  height: side,
})
