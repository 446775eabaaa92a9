import type { Glyph } from '../../kit/glyphs/glyph.ts'
import {
  type GlyphVertex,
  glyphCircle,
  glyphOval,
  glyphPath,
  glyphPolygon,
  glyphPolyline,
} from '../../kit/glyphs/glyph-shapes.ts'

/** The drawings of this app, beside those of the kit. */
export const AppGlyphs = {
  /** Turns from the sign to play, at 0, into the one to pause, at 1. */
  playPause: (progress: number): Glyph => {
    const turn = (progress * Math.PI) / 2
    const between = ([fromX, fromY]: Spot, [toX, toY]: Spot): GlyphVertex => {
      const x = fromX + (toX - fromX) * progress - 12
      const y = fromY + (toY - fromY) * progress - 12
      const [sine, cosine] = [Math.sin(turn), Math.cos(turn)]
      return [12 + x * cosine - y * sine, 12 + x * sine + y * cosine, 1.2]
    }
    const halves = progress === 0 ? [triangle] : [upperHalf, lowerHalf]
    return {
      shapes: halves.map((half) =>
        glyphPolygon('body', ...half.map(([play, pause]) => between(play, pause))),
      ),
    }
  },

  globe: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphOval('detail', 8.2, 3.2, 15.8, 20.8),
      glyphPolyline('detail', [3.4, 12], [20.6, 12]),
    ],
  },

  /** Traffic that goes out without a line. */
  signal: {
    shapes: [5, 9.7, 14.3, 19].map((x, index) =>
      glyphPolyline('line', [x, 19], [x, 15.5 - 3.5 * index]),
    ),
  },

  arrowUp: {
    shapes: [
      glyphPolyline('line', [12, 19.5], [12, 4.5]),
      glyphPolyline('line', [5.5, 11], [12, 4.5, 0.4], [18.5, 11]),
    ],
  },

  arrowDown: {
    shapes: [
      glyphPolyline('line', [12, 4.5], [12, 19.5]),
      glyphPolyline('line', [5.5, 13], [12, 19.5, 0.4], [18.5, 13]),
    ],
  },

  shield: {
    shapes: [
      glyphPath(
        'body',
        'M12 2.9C14.2 4.7 16.8 5.6 19.6 5.8V11.6C19.6 16.1 16.6 19.6 12 21.2C7.4 19.6 4.4 16.1 4.4 11.6V5.8C7.2 5.6 9.8 4.7 12 2.9Z',
      ),
      glyphPolyline('detail', [8.6, 12.1], [11.1, 14.6, 0.4], [15.6, 9.4]),
    ],
  },
} satisfies Record<string, Glyph | ((progress: number) => Glyph)>

type Spot = readonly [x: number, y: number]

const triangle: [play: Spot, pause: Spot][] = [
  [8.3, 5.6],
  [18.8, 12],
  [8.3, 18.4],
].map(([x = 0, y = 0]) => [
  [x, y],
  [x, y],
])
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
