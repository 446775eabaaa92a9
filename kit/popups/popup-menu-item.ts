import type { Glyph } from '../glyphs/glyph.ts'

/** A row of a menu. One that has neither an action nor children is disabled. */
export interface PopupMenuItem {
  readonly label: string
  readonly subtitle?: string
  readonly glyph?: Glyph
  readonly onTap?: () => void
  /** Given only for a row that can be checked. */
  readonly checked?: boolean
  /** Makes the row a switch: the menu stays open when it is tapped. */
  readonly keepOpen?: boolean
  /** The section that begins with this row. */
  readonly section?: PopupMenuSection
  /** The rows of the submenu. */
  readonly children?: readonly PopupMenuItem[]
}

/** A section of a menu; without a title it is only a divider. */
export interface PopupMenuSection {
  readonly title?: string
}

export function hasSubmenu({ children = [] }: PopupMenuItem): boolean {
  return children.length > 0
}
