import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AppGlyphs } from '../app-glyphs.ts'

/** A lock icon for features that the person's plan doesn't include. */
export function LockMark({ size = 18 }: { size?: number }) {
  const texts = useAppLocalizations()
  return (
    <span role="img" aria-label={texts.advancedSettingsLocked} style={{ display: 'flex' }}>
      <GlyphIcon glyph={AppGlyphs.lock} size={size} />
    </span>
  )
}
