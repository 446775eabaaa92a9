import type { Glyph } from '../glyphs/glyph.ts'

/** What stands above the words when there is nothing to show. */
export interface Illustration {
  readonly glyph: Glyph
  /** Whether something went wrong. */
  readonly isError?: boolean
}
