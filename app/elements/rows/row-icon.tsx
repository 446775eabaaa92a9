import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import './row-icon.css'

interface SimpleIconProps {
  glyph: Glyph
  accent?: boolean
  /** Shows the flag of a country instead: two capital letters. */
  countryCode?: string | null
}

/** The tile at the start of a row. */
export function SimpleIcon({ glyph, accent = false, countryCode }: SimpleIconProps) {
  return (
    <span className="simple-icon" data-accent={accent} aria-hidden="true">
      {countryCode ? (
        <span className="flag">{flagOf(countryCode)}</span>
      ) : (
        <GlyphIcon glyph={glyph} size={20} />
      )}
    </span>
  )
}

/** The regional indicators of the two letters, which a font draws as the flag. */
const flagOf = (countryCode: string): string =>
  String.fromCodePoint(...Array.from(countryCode, (letter) => letter.charCodeAt(0) + 127_397))
