import type { Glyph } from '../glyphs/glyph.ts'

/** A row of a menu. One that has neither an action nor children is disabled. */
export interface PopupMenuItem {
  readonly label: string
  readonly subtitle?: string
  readonly glyph?: Glyph
  readonly onTap?: () => void
  /** Only for a row that can be checked. */
  readonly checked?: boolean
  /** Makes it a switch, which is thrown while the menu stays. */
  readonly keepOpen?: boolean
  /** Begins at this row. */
  readonly section?: PopupMenuSection
  /** Its submenu. */
  readonly children?: readonly PopupMenuItem[]
}

/** One without a title only separates. */
export interface PopupMenuSection {
  readonly title?: string
}

export function hasSubmenu({ children = [] }: PopupMenuItem): boolean {
  return children.length > 0
}
