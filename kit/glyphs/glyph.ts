/** A small drawing on a box of 24 by 24 that can be shown as an outline, filled, and anywhere between. */
export interface Glyph {
  /** Drawn in this order. */
  readonly shapes: readonly GlyphShape[]
  /** Whether it turns round where text runs from right to left. */
  readonly mirrored?: boolean
}

/**
 * A body is an outline that can be filled, and a line only grows a little stronger then. A detail is a mark on a body:
 * drawn on an empty one, cut out of a filled one.
 */
export type GlyphRole = 'body' | 'line' | 'detail'

export interface GlyphShape {
  readonly role: GlyphRole
  /** SVG path data. */
  readonly path: string
  /** Half the shorter side of its bounds: how far the filling of a body has to grow. */
  readonly depth?: number
  /** Always drawn as an area. */
  readonly filled?: boolean
}
