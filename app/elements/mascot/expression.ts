/*
 * Maps each expression of the mascot to a colour and, for most, a symbol. `PebboExpressionIcon`
 * looks up the entry, passes the colour on as a CSS variable and draws the symbol if there is one.
 * The table is built once, when the module loads.
 */
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import {
  filled,
  glyphBox,
  glyphCircle,
  glyphPath,
  glyphPolygon,
  glyphPolyline,
} from '../../../kit/glyphs/glyph-shapes.ts'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { AppGlyphs } from '../app-glyphs.ts'

/**
 * `idle` has no expression of the same name, so a state can't be used directly as a key of
 * `mascotLooks`.
 */
export type PebboMascotState = 'idle' | 'connecting' | 'connected' | 'disconnected' | 'failed'

/** Decides on the mascot's face, its colour and the symbol beside it. */
export type PebboMascotExpression =
  | 'connected'
  | 'connecting'
  | 'disconnected'
  | 'exhausted'
  | 'expired'
  | 'failed'
  | 'free'
  | 'guest'
  | 'noPlan'
  | 'paid'

interface Look {
  /**
   * The name becomes part of a CSS variable, such as `var(--success)`, so a new colour here also
   * needs that variable in the styles.
   */
  readonly color: 'success' | 'warning' | 'error' | 'on-surface-variant'
  readonly symbol?: Glyph
}

/**
 * The Record type makes a new expression fail to compile until it has a look. The table calls
 * `sparkle` before its declaration, which works because function declarations are hoisted.
 */
export const mascotLooks: Record<PebboMascotExpression, Look> = {
  connected: { color: 'success', symbol: Glyphs.check },
  connecting: {
    color: 'warning',
    symbol: { shapes: [4.2, 12, 19.8].map((x) => filled(glyphCircle('line', x, 12, 1.65))) },
  },
  disconnected: { color: 'on-surface-variant' },
  exhausted: {
    color: 'error',
    symbol: {
      shapes: [
        glyphBox('body', 2.6, 6.4, 19.8, 17.6, 2.2),
        glyphPolyline('line', [22, 10], [22, 14]),
        glyphPolyline('detail', [6, 9.9], [6, 14.1]),
      ],
    },
  },
  expired: { color: 'warning', symbol: AppGlyphs.clock },
  failed: { color: 'error', symbol: AppGlyphs.alert },
  free: { color: 'warning' },
  guest: {
    color: 'on-surface-variant',
    symbol: {
      shapes: [
        glyphPath('line', 'M7.6 7.3C7.6 2.7 17 2.7 17 7.4C17 11 12 10.4 12 14.1'),
        filled(glyphCircle('line', 12, 18.5, 1.1)),
      ],
    },
  },
  noPlan: {
    color: 'on-surface-variant',
    symbol: {
      shapes: [
        glyphPolygon(
          'body',
          [12, 2.9, 0.8],
          [20.3, 7.1, 0.8],
          [20.3, 16.9, 0.8],
          [12, 21.1, 0.8],
          [3.7, 16.9, 0.8],
          [3.7, 7.1, 0.8],
        ),
        glyphPolyline('detail', [4, 7.3], [12, 11.4, 0.5], [20, 7.3]),
        glyphPolyline('detail', [12, 11.4], [12, 20.7]),
      ],
    },
  },
  paid: { color: 'warning', symbol: { shapes: [sparkle(10, 13.8, 7.4), sparkle(17.8, 6.2, 3.3)] } },
}

/** A star with four points. */
function sparkle(x: number, y: number, size: number) {
  // The inner corners lie this far from the centre on both axes. For `sparkle(10, 13.8, 7.4)` it
  // is 1.48, so the top tip (10, 6.4) is followed by (11.48, 12.32).
  const waist = size / 5
  // The corners go around the star from the top, tips and inner corners in turn. The third number
  // is fixed at the tips but grows with the star at the inner corners.
  return glyphPolygon(
    'body',
    [x, y - size, 0.9],
    [x + waist, y - waist, waist * 2],
    [x + size, y, 0.9],
    [x + waist, y + waist, waist * 2],
    [x, y + size, 0.9],
    [x - waist, y + waist, waist * 2],
    [x - size, y, 0.9],
    [x - waist, y - waist, waist * 2],
  )
}
