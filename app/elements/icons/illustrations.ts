/*
 * Builds a constant table of illustrations once, when the module loads. An entry either reuses a
 * glyph of the app or passes its own shapes through `drawn`; `certificates` does both, and relies
 * on the shield having a first shape. Repeated parts come from small loops: `servers` uses the
 * tops 3.4 and 13.6, which puts the lower edges at 10.4 and 20.6. `satisfies` checks each entry as
 * an `Illustration` but keeps the exact keys, so that a misspelt name fails to compile. The error
 * entry alone sets `isError`.
 */
import type { GlyphShape } from '../../../kit/glyphs/glyph.ts'
import {
  filled,
  glyphArc,
  glyphBox,
  glyphCircle,
  glyphLink,
  glyphPolygon,
  glyphPolyline,
} from '../../../kit/glyphs/glyph-shapes.ts'
import type { Illustration } from '../../../kit/status/illustration.ts'
import { AppGlyphs } from '../app-glyphs.ts'

/**
 * Takes the shapes as separate arguments, so that entries can mix single shapes with lists spread
 * from `map` or `flatMap`. Their order is kept in the glyph.
 */
const drawn = (...shapes: GlyphShape[]): Illustration => ({ glyph: { shapes } })

/**
 * The corners of the `network` triangle, with the lower two 6.8 to either side of x = 12. Each is
 * linked to the one before it. For index 0, `at(-1)` gives the last corner, which closes the
 * triangle: the links are 0 to 2, 1 to 0 and 2 to 1. `as const` keeps each corner a pair instead
 * of an array of unknown length.
 */
const corners = [
  [12, 5.4],
  [18.8, 17.6],
  [5.2, 17.6],
] as const

/** The illustrations above the text of a `NullStatus`. */
export const NullStatusIllustration = {
  archive: drawn(
    glyphBox('line', 3, 4, 21, 8.6, 1.6),
    glyphPolygon('body', [4.6, 8.6], [19.4, 8.6], [19.4, 20, 2.5], [4.6, 20, 2.5]),
    glyphPolyline('detail', [9.8, 12.6], [14.2, 12.6]),
  ),
  logs: drawn(
    glyphBox('body', 3, 4, 21, 20, 3.5),
    glyphPolyline('detail', [7.2, 9], [10.2, 12, 0.4], [7.2, 15]),
    glyphPolyline('detail', [13, 15], [17, 15]),
  ),
  domains: { glyph: AppGlyphs.globe },
  files: drawn(
    glyphPolygon('body', [5, 3, 2.5], [13.6, 3, 1], [19, 8.4, 1], [19, 21, 2.5], [5, 21, 2.5]),
    glyphPolyline('detail', [13.2, 3.4], [13.2, 8.8, 1.4], [18.6, 8.8]),
    ...[13, 16.8].map((y) => glyphPolyline('detail', [8.8, y], [15.2, y])),
  ),
  scripts: drawn(
    glyphPolyline('line', [7.4, 7.4], [2.8, 12, 0.4], [7.4, 16.6]),
    glyphPolyline('line', [13.8, 5], [10.2, 19]),
    glyphPolyline('line', [16.6, 7.4], [21.2, 12, 0.4], [16.6, 16.6]),
  ),
  /** A list without entries. */
  data: drawn(
    glyphBox('body', 3, 4, 21, 20, 3.5),
    ...[8.4, 12, 15.6].flatMap((y) => [
      filled(glyphCircle('detail', 7.4, y, 1.1)),
      glyphPolyline('detail', [11, y], [17, y]),
    ]),
  ),
  network: drawn(
    ...corners.flatMap((corner, index) => [
      glyphCircle('body', corner[0], corner[1], 2.6),
      glyphLink('line', corner, corners.at(index - 1)!),
    ]),
  ),
  requests: { glyph: AppGlyphs.clock },
  servers: drawn(
    ...[3.4, 13.6].flatMap((top) => [
      glyphBox('body', 3.4, top, 20.6, top + 7, 2.4),
      filled(glyphCircle('detail', 7.4, top + 3.5, 1.1)),
    ]),
  ),
  history: { glyph: AppGlyphs.clock },
  inspection: { glyph: AppGlyphs.eye },
  certificates: drawn(
    AppGlyphs.shield.shapes[0]!,
    filled(glyphCircle('detail', 12, 10.6, 1.9)),
    glyphPolyline('detail', [12, 12], [12, 15.4]),
  ),
  wifi: drawn(
    ...[7, 12.4].map((radius) => glyphArc('line', 12, 18, radius, -0.75 * Math.PI, Math.PI / 2)),
    filled(glyphCircle('line', 12, 17.4, 1.7)),
  ),
  apps: { glyph: AppGlyphs.appList },
  pictures: drawn(
    glyphBox('body', 3, 4, 21, 20, 3.5),
    glyphPolyline('detail', [3.6, 16.6], [9, 11.4, 0.8], [17.4, 19.6]),
    filled(glyphCircle('detail', 15.8, 9.2, 1.7)),
  ),
  fonts: drawn(
    glyphPolyline('line', [5.4, 20], [12, 3.4, 0.4], [18.6, 20]),
    glyphPolyline('line', [7.8, 14.4], [16.2, 14.4]),
  ),
  permission: { glyph: AppGlyphs.lock },
  camera: drawn(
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
  ),
  error: { glyph: AppGlyphs.alert, isError: true },
} satisfies Record<string, Illustration>
