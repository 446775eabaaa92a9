import type { Glyph } from '../../glyphs/glyph.ts'

/** One action of a bar. Without `onPressed` it can't be used. */
export interface IconButtonData {
  readonly glyph: Glyph
  readonly tooltip?: string
  readonly onPressed?: () => void
  /** Whether it is at work, and can't be started again. */
  readonly isLoading?: boolean
  readonly isSelected?: boolean
}
