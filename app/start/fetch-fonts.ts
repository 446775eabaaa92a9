// Preloads fonts. Browsers load a font only after the layout of a text that uses it, and then repeat that layout.
import { systemFontOf } from '../../kit/theme/fonts.ts'
import { targetPlatform } from '../../kit/theme/platform.ts'

/** Loads the font of the first screen, unless it is installed. */
export function fetchFirstFont(): void {
  fetchFont(systemFontOf(targetPlatform()).family)
}

/** Loads the fonts of the list of lines. */
export function fetchLaterFonts(): void {
  fetchFont('JetBrains Mono')
  fetchFont('Flags', '🇯🇵')
}

function fetchFont(family: string, sample?: string): void {
  // If loading fails, the text uses the fallback font.
  document.fonts.load(`1em "${family}"`, sample).catch(() => {})
}
