/*
 * Defines the glyphs as plain data, put together once from the shape builders; `sidebar` alone is
 * a function, which builds a new glyph for each position of its divider. Coordinates are units of
 * the 24 by 24 box, and a third number in a vertex is the radius of that corner. Roles decide what
 * filling does: `clear`, `copy` and `clipboard` have bodies that fill, while `check` or `close`
 * consist of lines. Glyphs that point along the text are `mirrored`. Many numbers depend on each
 * other: the handle of `search` starts on its circle, at 10.3 + 6.9 × 0.707 = 15.18.
 */
import type { Glyph } from './glyph.ts'
import { filled, glyphBox, glyphCircle, glyphPolygon, glyphPolyline } from './glyph-shapes.ts'

/** The glyphs of the kit's own controls. */
export const Glyphs = {
  /** The sidebar's icon, whose divider moves aside as the sidebar opens, from 0 to 1. */
  sidebar: (open: number): Glyph => {
    // The divider runs from 8.5 when closed to 11.5 when open. The three short lines end 2.5
    // before it, so they stretch along with it, from 5.5 to 6 when closed and from 5.5 to 9 when
    // open. With a position below 0 they would soon vanish: at -1/6 the divider is at 8 and their
    // ends meet.
    const x = 8.5 + 3 * open
    return {
      mirrored: true,
      shapes: [
        glyphBox('body', 3, 4.5, 21, 19.5, 3.5),
        glyphPolyline('detail', [x, 4.5], [x, 19.5]),
        ...[8.5, 11, 13.5].map((y) => glyphPolyline('detail', [5.5, y], [x - 2.5, y])),
      ],
    }
  },

  search: {
    shapes: [
      glyphCircle('line', 10.3, 10.3, 6.9),
      glyphPolyline('line', [15.18, 15.18], [20.6, 20.6]),
    ],
  },

  check: { shapes: [glyphPolyline('line', [4.8, 12.5], [9.6, 17.3], [19.4, 6.7])] },

  /** Leads on to what lies behind a row. */
  chevron: {
    mirrored: true,
    shapes: [glyphPolyline('line', [8.75, 5.5], [15.25, 12, 0.4], [8.75, 18.5])],
  },

  backChevron: {
    mirrored: true,
    shapes: [glyphPolyline('line', [15.25, 5.5], [8.75, 12, 0.4], [15.25, 18.5])],
  },

  backArrow: {
    mirrored: true,
    shapes: [
      glyphPolyline('line', [5, 12], [19, 12]),
      glyphPolyline('line', [11.5, 5.5], [5, 12, 0.4], [11.5, 18.5]),
    ],
  },

  close: {
    shapes: [glyphPolyline('line', [6, 6], [18, 18]), glyphPolyline('line', [18, 6], [6, 18])],
  },

  /** Empties a text field. */
  clear: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphPolyline('detail', [9.3, 9.3], [14.7, 14.7]),
      glyphPolyline('detail', [14.7, 9.3], [9.3, 14.7]),
    ],
  },

  more: { shapes: [4.2, 12, 19.8].map((y) => filled(glyphCircle('line', 12, y, 1.65))) },

  scissors: {
    shapes: [
      glyphCircle('body', 7, 17.5, 3),
      glyphCircle('body', 17, 17.5, 3),
      glyphPolyline('line', [9.64, 13.73], [16.8, 3.5]),
      glyphPolyline('line', [14.36, 13.73], [7.2, 3.5]),
    ],
  },

  copy: {
    shapes: [
      glyphBox('body', 8.5, 7.5, 20.5, 21, 2.5),
      glyphPolyline('line', [4, 16.5], [4, 3, 2.5], [16, 3]),
    ],
  },

  clipboard: {
    shapes: [
      glyphPolygon(
        'body',
        [4.5, 5.2, 2.5],
        [8.5, 5.2],
        [8.5, 2.9, 1],
        [15.5, 2.9, 1],
        [15.5, 5.2],
        [19.5, 5.2, 2.5],
        [19.5, 21, 2.5],
        [4.5, 21, 2.5],
      ),
      glyphPolyline('detail', [8.5, 5.2], [8.5, 7.3, 1], [15.5, 7.3, 1], [15.5, 5.2]),
    ],
  },

  selectAll: {
    shapes: [
      glyphPolyline('line', [3.5, 7], [3.5, 3.5, 2.5], [7, 3.5]),
      glyphPolyline('line', [20.5, 7], [20.5, 3.5, 2.5], [17, 3.5]),
      glyphPolyline('line', [20.5, 17], [20.5, 20.5, 2.5], [17, 20.5]),
      glyphPolyline('line', [3.5, 17], [3.5, 20.5, 2.5], [7, 20.5]),
      glyphPolyline('line', [10.6, 3.5], [13.4, 3.5]),
      glyphPolyline('line', [20.5, 10.6], [20.5, 13.4]),
      glyphPolyline('line', [13.4, 20.5], [10.6, 20.5]),
      glyphPolyline('line', [3.5, 13.4], [3.5, 10.6]),
      glyphPolyline('line', [8, 12.3], [10.8, 15.1, 0.4], [16, 9.2]),
    ],
  },
} satisfies Record<string, Glyph | ((progress: number) => Glyph)>
