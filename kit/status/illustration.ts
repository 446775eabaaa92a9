import type { Glyph } from '../glyphs/glyph.ts'

/** The picture above the text when there is nothing to show. */
export interface Illustration {
  readonly glyph: Glyph
  /** Whether something went wrong. */
  readonly isError?: boolean
}
