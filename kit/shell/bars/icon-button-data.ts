import type { Glyph } from '../../glyphs/glyph.ts'

/** An action of a bar; disabled without `onPressed`. */
export interface IconButtonData {
  readonly glyph: Glyph
  readonly tooltip?: string
  readonly onPressed?: () => void
  /** Whether the action is running, and so can't be started again. */
  readonly isLoading?: boolean
  readonly isSelected?: boolean
}
