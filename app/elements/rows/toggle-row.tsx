/*
 * Renders a list row with a switch and keeps no state: a change goes to `onChange`, and the caller
 * passes the new `value` back. The switch gets the title as its name and the subtitle as its
 * description.
 */
import { Switch } from '../../../kit/controls/switch.tsx'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { ListRow } from '../../../kit/lists/list-row.tsx'

interface ToggleRowProps {
  glyph: Glyph
  title: string
  subtitle?: string
  value: boolean
  onChange: (value: boolean) => void
}

/** A row that turns something on and off. */
export function ToggleRow({ glyph, title, subtitle, value, onChange }: ToggleRowProps) {
  return (
    <ListRow
      leading={<GlyphIcon glyph={glyph} />}
      title={title}
      subtitle={subtitle}
      control={
        <Switch aria-label={title} aria-description={subtitle} value={value} onChange={onChange} />
      }
    />
  )
}
