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
  const flag = flagOf(countryCode ?? '')
  return (
    <span className="simple-icon" data-accent={accent} aria-hidden="true">
      {isKnownFlag.test(flag) ? (
        <span className="flag">{flag}</span>
      ) : (
        <GlyphIcon glyph={glyph} size={20} />
      )}
    </span>
  )
}

/** Any other pair would show as two letters. */
const isKnownFlag = /^\p{RGI_Emoji_Flag_Sequence}$/v

/** The regional indicators of the two letters, which a font draws as the flag. */
const flagOf = (countryCode: string): string =>
  String.fromCodePoint(...Array.from(countryCode, (letter) => letter.charCodeAt(0) + 127_397))
