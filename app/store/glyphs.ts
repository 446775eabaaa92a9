import type { Glyph } from '../../kit/glyphs/glyph.ts'
import { filled, glyphCircle, glyphPolyline } from '../../kit/glyphs/glyph-shapes.ts'

/** The drawings that only the store has. */
export const StoreGlyphs = {
  information: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      filled(glyphCircle('detail', 12, 7.5, 1.4)),
      glyphPolyline('detail', [12, 11.8], [12, 16.7]),
    ],
  },
} satisfies Record<string, Glyph>
