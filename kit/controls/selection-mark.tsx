import { GlyphIcon } from '../glyphs/glyph-icon.tsx'
import { Glyphs } from '../glyphs/glyphs.ts'
import './selection-mark.css'

/** Marks what is selected, for those who see it: the control itself has to tell the others. */
export function SelectionCheck() {
  return <GlyphIcon glyph={Glyphs.check} size={24} fill={1} color="var(--primary)" />
}

/** The same on top of a picture or a colour. */
export function SelectionBadge() {
  return (
    <span className="selection-badge">
      <GlyphIcon glyph={Glyphs.check} size={14} fill={1} color="var(--on-primary)" />
    </span>
  )
}
