import {
  filled,
  glyphBox,
  glyphCircle,
  glyphPolygon,
  glyphPolyline,
} from '../../../kit/glyphs/glyph-shapes.ts'
import type { Illustration } from '../../../kit/status/illustration.ts'
import { AppGlyphs } from '../app-glyphs.ts'

/** What the app's pages show above the words of a `NullStatus`. */
export const NullStatusIllustration = {
  /** A list without entries. */
  data: {
    glyph: {
      shapes: [
        glyphBox('body', 3, 4, 21, 20, 3.5),
        ...[8.4, 12, 15.6].flatMap((y) => [
          filled(glyphCircle('detail', 7.4, y, 1.1)),
          glyphPolyline('detail', [11, y], [17, y]),
        ]),
      ],
    },
  },

  apps: { glyph: AppGlyphs.appList },

  permission: { glyph: AppGlyphs.lock },

  camera: {
    glyph: {
      shapes: [
        glyphPolygon(
          'body',
          [2.8, 7.2, 3],
          [7.6, 7.2, 1],
          [9.2, 4.4, 1],
          [14.8, 4.4, 1],
          [16.4, 7.2, 1],
          [21.2, 7.2, 3],
          [21.2, 19.8, 3],
          [2.8, 19.8, 3],
        ),
        glyphCircle('detail', 12, 13.1, 3.4),
      ],
    },
  },

  error: { glyph: AppGlyphs.alert, isError: true },
} satisfies Record<string, Illustration>
