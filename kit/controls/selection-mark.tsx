import { GlyphIcon } from '../glyphs/glyph-icon.tsx'
import { Glyphs } from '../glyphs/glyphs.ts'
import './selection-mark.css'

/** A tick for what is selected. Screen readers don't get it: the control needs `aria-pressed` or the like. */
export function SelectionCheck() {
  return <GlyphIcon glyph={Glyphs.check} size={24} fill={1} color="var(--primary)" />
}

/** A tick on top of a picture or a colour. */
export function SelectionBadge() {
  return (
    <span className="selection-badge">
      <GlyphIcon glyph={Glyphs.check} size={14} fill={1} color="var(--on-primary)" />
    </span>
  )
}
