import { useState } from 'react'
import { IconButton } from '../../kit/controls/icon-button.tsx'
import { GlyphIcon } from '../../kit/glyphs/glyph-icon.tsx'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { AppGlyphs } from './app-glyphs.ts'

/** The props that make a `TextField` a password field, with a button to reveal the text. */
export function useSecretField() {
  const texts = useAppLocalizations()
  const [isShown, setIsShown] = useState(false)
  const eye = (
    <IconButton
      tooltip={isShown ? texts.hidePassword : texts.showPassword}
      onClick={() => setIsShown(!isShown)}
    >
      <GlyphIcon glyph={isShown ? AppGlyphs.hidden : AppGlyphs.eye} size={20} />
    </IconButton>
  )
  return { type: isShown ? 'text' : 'password', suffixIcon: eye } as const
}
