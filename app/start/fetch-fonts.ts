// A browser asks for a font only when it has laid out a text without it, and then does all of that again.
import { systemFontOf } from '../../kit/theme/fonts.ts'
import { targetPlatform } from '../../kit/theme/platform.ts'

/** Does nothing where the machine has the font itself. */
export function fetchFirstFont(): void {
  fetchFont(systemFontOf(targetPlatform()).family)
}

/** Those of the list of lines. */
export function fetchLaterFonts(): void {
  fetchFont('JetBrains Mono')
  fetchFont('Flags', '🇯🇵')
}

function fetchFont(family: string, sample?: string): void {
  // Another font steps in for one that doesn't come.
  document.fonts.load(`1em "${family}"`, sample).catch(() => {})
}
