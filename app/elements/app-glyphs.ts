/*
 * Collects the app's drawings as plain data: an entry holds a list of shapes built with the kit's
 * helpers, in coordinates centred on 12, 12, where y grows downwards. Most helpers take a role
 * first, 'body', 'detail' or 'line', and then the geometry. Repetitive icons compute their shapes
 * from an array when the module loads, so nothing is worked out again when an icon is drawn; in
 * `signal`, for instance, the bar tops run from 15.5 up to 5. `mirrored` is set on the two icons
 * whose drawing points sideways, `fork` and `outside`. The closing `satisfies` checks the entries
 * against the two permitted forms, a glyph or a function from progress to a glyph, yet keeps the
 * exact keys and the exact form of each for callers.
 */
import type { Glyph } from '../../kit/glyphs/glyph.ts'
import {
  filled,
  glyphBox,
  glyphCircle,
  glyphOval,
  glyphPath,
  glyphPolygon,
  glyphPolyline,
} from '../../kit/glyphs/glyph-shapes.ts'
import { playPause } from './icons/play-pause.ts'

/** The app's own icons, in addition to those of the kit. */
export const AppGlyphs = {
  playPause,

  globe: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphOval('detail', 8.2, 3.2, 15.8, 20.8),
      glyphPolyline('detail', [3.4, 12], [20.6, 12]),
    ],
  },

  /** For direct traffic, which takes no line. */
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

  devices: {
    shapes: [
      glyphPolyline('line', [19, 6.4], [19, 4.8, 2], [4.2, 4.8, 2], [4.2, 15.4]),
      glyphPolyline('line', [2.4, 18.4], [10.6, 18.4]),
      glyphBox('body', 14, 9.6, 21.4, 20, 2),
    ],
  },

  qrCode: {
    shapes: [
      glyphBox('line', 4, 4, 10.2, 10.2, 1.6),
      glyphBox('line', 13.8, 4, 20, 10.2, 1.6),
      glyphBox('line', 4, 13.8, 10.2, 20, 1.6),
      glyphPolyline('line', [13.8, 16.6], [13.8, 13.8, 0.6], [16.6, 13.8]),
      glyphPolyline('line', [20, 17.2], [20, 20, 0.6], [17.2, 20]),
      glyphPolyline('line', [20, 13.8], [20, 13.9]),
      glyphPolyline('line', [13.8, 19.9], [13.8, 20]),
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
  lock: {
    shapes: [
      glyphBox('body', 5, 10.5, 19, 20.8, 3),
      glyphPolyline('line', [8, 10.5], [8, 3.4, 4], [16, 3.4, 4], [16, 10.5]),
    ],
  },

  /** A path that splits in two. */
  fork: {
    mirrored: true,
    shapes: [
      glyphPolyline('line', [3, 12], [8, 12]),
      glyphPolyline('line', [20.8, 5.5], [14.5, 5.5, 2], [8, 12], [14.5, 18.5, 2], [20.8, 18.5]),
    ],
  },

  link: {
    shapes: [
      glyphPolyline('line', [10.5, 7.5], [2.9, 7.5, 4.5], [2.9, 16.5, 4.5], [10.5, 16.5]),
      glyphPolyline('line', [13.5, 7.5], [21.1, 7.5, 4.5], [21.1, 16.5, 4.5], [13.5, 16.5]),
      glyphPolyline('line', [8.2, 12], [15.8, 12]),
    ],
  },

  bolt: {
    shapes: [
      glyphPolygon(
        'body',
        [13.6, 2.8, 0.8],
        [4.8, 13.6, 0.8],
        [11, 13.6],
        [10.4, 21.2, 0.8],
        [19.2, 10.4, 0.8],
        [13, 10.4],
      ),
    ],
  },

  sun: {
    shapes: [
      glyphCircle('body', 12, 12, 4.3),
      ...Array.from({ length: 8 }, (_, index) => {
        // The direction of one ray as a vector of length 1, turned by 45° per index, so that eight
        // rays close the circle without a duplicate. Index 0 points right with (1, 0), index 2
        // points down with about (0, 1) because y grows downwards, and index 1 lies between them
        // with about (0.71, 0.71). Rounding leaves tiny remainders instead of exact zeros, which
        // don't matter at this scale.
        const [x, y] = [Math.cos((index * Math.PI) / 4), Math.sin((index * Math.PI) / 4)]
        // Both ends lie on the same direction from the centre, at distances 7.4 and 9.4, so every
        // ray is 2 long and starts 3.1 outside the disc of radius 4.3. For index 0 it runs from
        // (19.4, 12) to (21.4, 12), for index 1 from about (17.23, 17.23) to (18.65, 18.65).
        // Whoever enlarges the disc has to move the inner distance too, or the gap closes; the
        // outer distance decides how far the whole icon reaches, from 2.6 to 21.4 in both axes.
        return glyphPolyline('line', [12 + 7.4 * x, 12 + 7.4 * y], [12 + 9.4 * x, 12 + 9.4 * y])
      }),
    ],
  },

  sliders: {
    shapes: [
      glyphPolyline('line', [3.2, 7.5], [20.8, 7.5]),
      glyphPolyline('line', [3.2, 16.5], [20.8, 16.5]),
      filled(glyphCircle('line', 15.5, 7.5, 2.4)),
      filled(glyphCircle('line', 8.5, 16.5, 2.4)),
    ],
  },

  notice: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphPolyline('detail', [12, 11.8], [12, 16.7]),
      filled(glyphCircle('detail', 12, 7.5, 1.4)),
    ],
  },

  bell: {
    shapes: [
      glyphPath('body', 'M6.2 10a5.8 5.8 0 0 1 11.6 0c0 4 .9 5.2 2 7H4.2c1.1-1.8 2-3 2-7z'),
      glyphPolyline('line', [10.2, 20.4], [13.8, 20.4]),
    ],
  },

  megaphone: {
    shapes: [
      glyphPolygon('body', [3.6, 9], [9.4, 9], [19.6, 4.4], [19.6, 19], [9.4, 14.4], [3.6, 14.4]),
      glyphPolyline('line', [7.4, 14.6], [8.8, 19.8]),
    ],
  },

  clock: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphPolyline('detail', [12, 7.2], [12, 12], [15.2, 14]),
    ],
  },

  /** A window, for any app. */
  app: {
    shapes: [
      glyphBox('body', 3.5, 4.5, 20.5, 19.5, 3.5),
      glyphPolyline('detail', [3.7, 9.4], [20.3, 9.4]),
    ],
  },

  appList: {
    shapes: [5, 12, 19].flatMap((y) => [
      glyphBox('body', 3.5, y - 2, 7.5, y + 2, 1.2),
      glyphPolyline('line', [11.5, y], [20.5, y]),
    ]),
  },

  /** Opens a list of choices. */
  upDown: {
    shapes: [
      glyphPolyline('line', [7.5, 9.5], [12, 5, 0.4], [16.5, 9.5]),
      glyphPolyline('line', [7.5, 14.5], [12, 19, 0.4], [16.5, 14.5]),
    ],
  },

  person: {
    shapes: [
      glyphCircle('body', 12, 8, 4.3),
      glyphPath('body', 'M3.9 20.4C4.6 16.6 7.9 14.9 12 14.9C16.1 14.9 19.4 16.6 20.1 20.4Z'),
    ],
  },

  add: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphPolyline('detail', [12, 8], [12, 16]),
      glyphPolyline('detail', [8, 12], [16, 12]),
    ],
  },
  alert: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphPolyline('detail', [12, 7.3], [12, 12.2]),
      filled(glyphCircle('detail', 12, 16.5, 1.4)),
    ],
  },

  success: {
    shapes: [
      glyphCircle('body', 12, 12, 8.8),
      glyphPolyline('detail', [7.59, 12.3], [10.49, 15.2], [16.41, 8.79]),
    ],
  },

  warning: {
    shapes: [
      glyphPolygon('body', [12, 1.6, 3], [21.9, 20.3, 2.5], [2.1, 20.3, 2.5]),
      glyphPolyline('detail', [12, 9], [12, 12.1]),
      filled(glyphCircle('detail', 12, 16.2, 1.4)),
    ],
  },

  bag: {
    shapes: [
      glyphPolygon('body', [5, 8.4, 1.5], [19, 8.4, 1.5], [19, 20.5, 2.5], [5, 20.5, 2.5]),
      glyphPath('line', 'M7.9 8.4A4.1 4.1 0 0 1 16.1 8.4'),
    ],
  },

  eye: {
    shapes: [
      glyphPath(
        'body',
        'M2.6 12C5 7.8 8.3 5.7 12 5.7S19 7.8 21.4 12C19 16.2 15.7 18.3 12 18.3S5 16.2 2.6 12Z',
      ),
      glyphCircle('detail', 12, 12, 2.7),
    ],
  },

  hidden: {
    shapes: [
      glyphPath(
        'body',
        'M2.6 12C5 7.8 8.3 5.7 12 5.7S19 7.8 21.4 12C19 16.2 15.7 18.3 12 18.3S5 16.2 2.6 12Z',
      ),
      glyphPolyline('line', [4.5, 19.5], [19.5, 4.5]),
    ],
  },

  gauge: {
    shapes: [
      glyphPath('line', 'M5.6 18.4A9 9 0 1 1 18.4 18.4'),
      glyphPolyline('line', [12, 13], [16, 8.4]),
    ],
  },

  refresh: {
    shapes: [
      glyphPath('line', 'M4 11.2A8.1 8.1 0 0 1 18.9 7.8M20 12.8A8.1 8.1 0 0 1 5.1 16.2'),
      glyphPolyline('line', [19.4, 3.6], [19.4, 8.2, 0.4], [14.8, 8.2]),
      glyphPolyline('line', [4.6, 20.4], [4.6, 15.8, 0.4], [9.2, 15.8]),
    ],
  },

  broom: {
    shapes: [
      glyphPolyline('line', [12, 3], [12, 10]),
      glyphPolygon('body', [7, 10, 2], [17, 10, 2], [19.6, 20.6, 1.2], [4.4, 20.6, 1.2]),
      glyphPolyline('detail', [9.8, 16.4], [9.4, 20]),
      glyphPolyline('detail', [14.2, 16.4], [14.6, 20]),
    ],
  },

  cloud: {
    shapes: [
      glyphPath('body', 'M7 19.2A4.7 4.7 0 0 1 6.1 9.9A6 6 0 0 1 17.9 9.9A4.7 4.7 0 0 1 17 19.2Z'),
      glyphPolyline('detail', [9.2, 13.2], [11.3, 15.3], [15, 11.2]),
    ],
  },

  pin: {
    shapes: [
      glyphPolygon(
        'body',
        [8.2, 3.4, 1],
        [15.8, 3.4, 1],
        [15, 10.2, 1],
        [18.2, 14.6, 1],
        [5.8, 14.6, 1],
        [9, 10.2, 1],
      ),
      glyphPolyline('line', [12, 14.6], [12, 20.6]),
    ],
  },
  /** For links that open outside of the app. */
  outside: {
    mirrored: true,
    shapes: [
      glyphPolyline('line', [13.5, 4], [20, 4, 0.4], [20, 10.5]),
      glyphPolyline('line', [20, 4], [11, 13]),
      glyphPolyline('line', [9, 5], [4, 5, 2.5], [4, 20, 2.5], [19, 20, 2.5], [19, 15]),
    ],
  },

  x: {
    shapes: [
      glyphPolygon('body', [4, 4.2], [8.2, 4.2], [20, 19.8], [15.8, 19.8]),
      glyphPolyline('line', [19, 4.2], [13.2, 10.9]),
      glyphPolyline('line', [10.6, 13.6], [5, 19.8]),
    ],
  },

  paperPlane: {
    shapes: [
      glyphPolygon('body', [3, 11.4, 0.8], [21, 4, 0.8], [17.6, 20, 0.8], [11.2, 15.2]),
      glyphPolyline('line', [21, 4], [11.2, 15.2]),
    ],
  },

  mail: {
    shapes: [
      glyphBox('body', 3, 5, 21, 19, 3),
      glyphPolyline('detail', [6.8, 9.2], [12, 13.2, 0.6], [17.2, 9.2]),
    ],
  },

  gift: {
    shapes: [
      glyphBox('body', 4, 8.4, 20, 20.4, 2.6),
      glyphPolyline('detail', [12, 8.6], [12, 20.2]),
      glyphPolyline('detail', [4.2, 13], [19.8, 13]),
      glyphPath(
        'line',
        'M12 8.2C10.6 2 5.8 3.4 7.4 6.4C8 7.6 9.8 8.2 12 8.2C14.2 8.2 16 7.6 16.6 6.4C18.2 3.4 13.4 2 12 8.2',
      ),
    ],
  },

  share: {
    shapes: [
      glyphPolyline(
        'line',
        [8.2, 9.6],
        [5, 9.6, 2.4],
        [5, 20.8, 2.4],
        [19, 20.8, 2.4],
        [19, 9.6, 2.4],
        [15.8, 9.6],
      ),
      glyphPolyline('line', [12, 14.4], [12, 3.4]),
      glyphPolyline('line', [8.8, 6.2], [12, 3, 0.4], [15.2, 6.2]),
    ],
  },

  sparkle: {
    shapes: [
      glyphPath('body', 'M12 3Q13.2 10.8 21 12Q13.2 13.2 12 21Q10.8 13.2 3 12Q10.8 10.8 12 3Z'),
    ],
  },

  text: {
    shapes: [
      glyphBox('body', 5, 3, 19, 21, 3),
      ...[8.2, 12, 15.8].map((y) => glyphPolyline('detail', [8.6, y], [15.4, y])),
    ],
  },
} satisfies Record<string, Glyph | ((progress: number) => Glyph)>
