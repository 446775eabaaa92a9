import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import {
  filled,
  glyphBox,
  glyphCircle,
  glyphPath,
  glyphPolygon,
  glyphPolyline,
} from '../../../kit/glyphs/glyph-shapes.ts'

/** Icons that only the agents' pages use. */
export const AgentGlyphs = {
  paused: {
    shapes: [glyphCircle('body', 12, 12, 8.8), glyphPolyline('detail', [5.9, 5.9], [18.1, 18.1])],
  },
  name: {
    shapes: [
      glyphPolygon(
        'body',
        [3.2, 3.8, 3.4],
        [20.8, 3.8, 3.4],
        [20.8, 17.6, 3.4],
        [11.6, 17.6],
        [7.4, 21.2, 0.4],
        [7.4, 17.6],
        [3.2, 17.6, 3.4],
      ),
      glyphPolyline('detail', [9, 14], [12, 7, 0.3], [15, 14]),
      glyphPolyline('detail', [10, 12.2], [14, 12.2]),
    ],
  },
  member: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphCircle('detail', 12, 10, 2.9),
      glyphPath('detail', 'M6.4 18.6C7.6 15.2 16.4 15.2 17.6 18.6'),
    ],
  },
  wallet: {
    shapes: [
      glyphBox('body', 3.2, 5.2, 20.8, 19, 3),
      glyphPolyline('detail', [3.4, 9.4], [20.6, 9.4]),
      filled(glyphCircle('detail', 16.4, 14.2, 1.3)),
    ],
  },
  takenBack: {
    mirrored: true,
    shapes: [
      glyphPath('line', 'M4.6 9H14.4A5.3 5.3 0 0 1 14.4 19.6H9'),
      glyphPolyline('line', [8.8, 4.4], [4.2, 9, 0.4], [8.8, 13.6]),
    ],
  },
} satisfies Record<string, Glyph>
