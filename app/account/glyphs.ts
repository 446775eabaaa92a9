/*
 * Describes icons as plain data: each glyph is a list of polygons, lines, boxes and circles,
 * tagged as body, line or detail. `satisfies` checks every entry against Glyph but keeps the exact
 * keys, so a misspelt icon name is a type error.
 */
import type { Glyph } from '../../kit/glyphs/glyph.ts'
import {
  filled,
  glyphBox,
  glyphCircle,
  glyphPolygon,
  glyphPolyline,
} from '../../kit/glyphs/glyph-shapes.ts'

/**
 * Shared by both flashlight icons, so switching the light on adds three strokes without moving the
 * torch. The outline is symmetric about x = 12: 7.4 and 16.6 both lie 4.6 away, 9.4 and 14.6 both
 * 2.6. A changed point needs its counterpart changed too.
 */
const flashlight = [
  glyphPolygon(
    'body',
    [7.4, 6.4, 1],
    [16.6, 6.4, 1],
    [16.6, 10, 1],
    [14.6, 13, 1],
    [14.6, 22, 1.6],
    [9.4, 22, 1.6],
    [9.4, 13, 1],
    [7.4, 10, 1],
  ),
  glyphPolyline('detail', [12, 14.6], [12, 16.4]),
]

/** Icons of the sign-in pages, kept apart from `AppGlyphs` so that the start needn't load them. */
export const AccountGlyphs = {
  key: {
    shapes: [
      glyphCircle('body', 8, 15.8, 4.4),
      glyphPolyline('line', [11.2, 12.6], [19.8, 4]),
      glyphPolyline('line', [16.6, 7.2], [19.4, 10]),
    ],
  },
  laptop: {
    shapes: [
      glyphBox('body', 4.6, 5.4, 19.4, 15.8, 2),
      glyphPolyline('line', [2.4, 19], [21.6, 19]),
    ],
  },
  phone: {
    shapes: [
      glyphBox('body', 6.6, 2.8, 17.4, 21.2, 3),
      glyphPolyline('detail', [10.8, 18], [13.2, 18]),
    ],
  },
  monitor: {
    shapes: [
      glyphBox('body', 3, 4, 21, 16.2, 2.4),
      glyphPolyline('line', [12, 16.4], [12, 20]),
      glyphPolyline('line', [8, 20], [16, 20]),
    ],
  },
  picture: {
    shapes: [
      glyphBox('body', 3.4, 4.4, 20.6, 19.6, 3.2),
      glyphPolyline('detail', [3.8, 16.4], [9, 11.4, 0.8], [17.2, 19.2]),
      filled(glyphCircle('detail', 15.6, 9.4, 0.9)),
    ],
  },
  flashlight: { shapes: flashlight },
  flashlightOn: {
    shapes: [
      ...flashlight,
      glyphPolyline('line', [12, 1.4], [12, 3.4]),
      glyphPolyline('line', [6.4, 2.2], [7.6, 3.8]),
      glyphPolyline('line', [17.6, 2.2], [16.4, 3.8]),
    ],
  },
} satisfies Record<string, Glyph>
