/*
 * Pairs each corner of the play icon with one of the pause icon, moves it between the two, then
 * rotates it around the centre (12, 12).
 */
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { type GlyphVertex, glyphPolygon } from '../../../kit/glyphs/glyph-shapes.ts'
import { clamp } from '../../../kit/motion/clamp.ts'

/** Morphs the play icon, at 0, into the pause icon, at 1. Beyond this range, only the rotation continues. */
export function playPause(progress: number): Glyph {
  // The pause bars are stored lying down, and a quarter turn sets them upright: at 1, the corner
  // (5.9, 6.9) ends at (17.1, 5.9).
  const turn = (progress * Math.PI) / 2
  const shape = clamp(progress)
  const between = ([fromX, fromY]: Spot, [toX, toY]: Spot): GlyphVertex => {
    const x = fromX + (toX - fromX) * shape - 12
    const y = fromY + (toY - fromY) * shape - 12
    const [sine, cosine] = [Math.sin(turn), Math.cos(turn)]
    return [12 + x * cosine - y * sine, 12 + x * sine + y * cosine, 1.2]
  }
  // At rest, one triangle avoids a seam between the halves at y = 12.
  const halves = shape === 0 ? [triangle] : [upperHalf, lowerHalf]
  return {
    shapes: halves.map((half) =>
      glyphPolygon('body', ...half.map(([play, pause]) => between(play, pause))),
    ),
  }
}

type Spot = readonly [x: number, y: number]

const triangle: [play: Spot, pause: Spot][] = [
  [8.3, 5.6],
  [18.8, 12],
  [8.3, 18.4],
].map(([x = 0, y = 0]) => [
  [x, y],
  [x, y],
])
/**
 * Half a triangle has three corners but a bar has four, so the tip (18.8, 12) is listed twice and
 * splits during the morph.
 */
const upperHalf: [play: Spot, pause: Spot][] = [
  [
    [8.3, 5.6],
    [5.9, 6.9],
  ],
  [
    [18.8, 12],
    [18.1, 6.9],
  ],
  [
    [18.8, 12],
    [18.1, 9.1],
  ],
  [
    [8.3, 12],
    [5.9, 9.1],
  ],
]
const lowerHalf: [play: Spot, pause: Spot][] = [
  [
    [8.3, 12],
    [5.9, 14.9],
  ],
  [
    [18.8, 12],
    [18.1, 14.9],
  ],
  [
    [18.8, 12],
    [18.1, 17.1],
  ],
  [
    [8.3, 18.4],
    [5.9, 17.1],
  ],
]
