import type { Color } from './color-utils.ts'
import { Hct } from './hct.ts'

/** All tones of one hue and chroma. Each tone is computed once. */
export class TonalPalette {
  readonly hue: number
  readonly chroma: number
  readonly #tones = new Map<number, Color>()

  constructor(hue: number, chroma: number) {
    this.hue = hue
    this.chroma = chroma
  }

  get(tone: number): Color {
    let color = this.#tones.get(tone)
    if (color === undefined) {
      color = Hct.from(this.hue, this.chroma, tone).argb
      this.#tones.set(tone, color)
    }
    return color
  }
}
