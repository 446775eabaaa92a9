import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import './row-icon.css'

interface SimpleIconProps {
  glyph: Glyph
  accent?: boolean
  /** Two upper-case letters. If given, the country's flag replaces the icon. */
  countryCode?: string | null
}

/** The icon at the start of a list row. */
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

/** Matches existing flags. Fonts show any other pair as two letters. */
const isKnownFlag = /^\p{RGI_Emoji_Flag_Sequence}$/v

/** The flag emoji, which consists of two regional indicator symbols. */
const flagOf = (countryCode: string): string =>
  String.fromCodePoint(...Array.from(countryCode, (letter) => letter.charCodeAt(0) + 127_397))
