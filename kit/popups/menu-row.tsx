/*
 * Renders one menu row as a button whose attributes the rest of the menu works from.
 * `followMenuPresses` reads the path, the disabled state and `aria-haspopup`, `takeMenuKey` finds
 * folded rows by `aria-expanded`, and `revealChecked` scrolls to the row with `aria-checked`.
 */
import { GlyphIcon } from '../glyphs/glyph-icon.tsx'
import { Glyphs } from '../glyphs/glyphs.ts'
import { hasSubmenu, type PopupMenuItem } from './popup-menu-item.ts'
import '../controls/press/press.css'
import './menu-row.css'

interface MenuRowProps {
  item: PopupMenuItem
  path: string
  isHeld: boolean
  isChecked?: boolean
  /** Whether the row's submenu is open. */
  isExpanded?: boolean
  /**
   * Without it the row is marked as disabled but can still take the focus, and a click does
   * nothing.
   */
  onPick: ((row: HTMLElement) => void) | undefined
}

export function MenuRow(props: MenuRowProps) {
  const { item, path, isHeld, isChecked, isExpanded = false, onPick } = props
  const { label, subtitle, glyph, keepOpen } = item
  const isBranch = hasSubmenu(item)
  // Undefined makes a plain `menuitem`, and a row with a submenu is always one. False still gives
  // the role of a radio or checkbox, only without a mark.
  const checked = isBranch ? undefined : isChecked
  const checkRole = keepOpen ? 'menuitemcheckbox' : 'menuitemradio'
  const mark = isBranch ? Glyphs.chevron : checked && Glyphs.check
  return (
    <button
      type="button"
      className="pressable menu-row"
      role={checked === undefined ? 'menuitem' : checkRole}
      aria-checked={checked}
      aria-haspopup={isBranch ? 'menu' : undefined}
      aria-expanded={isBranch ? isExpanded : undefined}
      aria-disabled={!onPick}
      data-path={path}
      data-held={isHeld}
      // `followMenuPresses` picks for pointers, so this handles only clicks by keyboard or by script.
      onClick={({ detail, currentTarget }) => detail === 0 && onPick?.(currentTarget)}
    >
      {glyph && <GlyphIcon glyph={glyph} size={20} />}
      <span className="texts">
        <span className="label">{label}</span>
        {subtitle && <span className="subtitle">{subtitle}</span>}
      </span>
      {mark && (
        <span className="mark">
          <GlyphIcon glyph={mark} size={16} />
        </span>
      )}
    </button>
  )
}
