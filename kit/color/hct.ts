import { type Color, lstarFromArgb, matrixMultiply, xyzFromArgb } from './color-utils.ts'
import { solveToInt } from './hct-solver.ts'
import { adapted, conesFromXyz, sRgb } from './viewing-conditions.ts'

/**
 * A colour by hue, chroma and tone. The wanted one may not exist in sRGB: the numbers are always those of
 * the colour that was found.
 */
export interface Hct {
  readonly argb: Color
  /** Degrees, from 0 up to 360. */
  readonly hue: number
  /** From 0 for grey to about 110 for the purest colours. */
  readonly chroma: number
  /** Lightness, from 0 for black to 100 for white. */
  readonly tone: number
}

export const Hct = {
  /** The colour of this hue and tone whose chroma comes closest to the wanted one. */
  from(hue: number, chroma: number, tone: number): Hct {
    return Hct.fromInt(solveToInt(hue, chroma, tone))
  },

  fromInt(argb: Color): Hct {
    return { argb, ...hueAndChroma(argb), tone: lstarFromArgb(argb) }
  },
}

function hueAndChroma(argb: Color): { hue: number; chroma: number } {
  const { n, z, c, nbb, ncb, discount, fl, aw } = sRgb
  const cones = matrixMultiply(xyzFromArgb(argb), conesFromXyz)
  const red = adapted((fl * discount[0] * cones[0]) / 100)
  const green = adapted((fl * discount[1] * cones[1]) / 100)
  const blue = adapted((fl * discount[2] * cones[2]) / 100)

  const a = (11 * red - 12 * green + blue) / 11
  const b = (red + green - 2 * blue) / 9
  const u = (20 * red + 20 * green + 21 * blue) / 20
  const p2 = (40 * red + 20 * green + blue) / 20

  const angle = (Math.atan2(b, a) * 180) / Math.PI
  const hue = angle < 0 ? angle + 360 : angle >= 360 ? angle - 360 : angle
  const j = 100 * ((p2 * nbb) / aw) ** (c * z)

  const hueForEccentricity = hue < 20.14 ? hue + 360 : hue
  const eccentricity = (Math.cos((hueForEccentricity * Math.PI) / 180 + 2) + 3.8) / 4
  const t = ((50000 / 13) * eccentricity * ncb * Math.sqrt(a * a + b * b)) / (u + 0.305)
  return { hue, chroma: t ** 0.9 * (1.64 - 0.29 ** n) ** 0.73 * Math.sqrt(j / 100) }
}
