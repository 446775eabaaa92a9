import { type Matrix, matrixMultiply, whitePoint, yFromLstar } from './color-utils.ts'

/** Turns XYZ into the responses of the eye's three kinds of cone. */
export const conesFromXyz: Matrix = [
  [0.401288, 0.650173, -0.051461],
  [-0.250268, 1.204414, 0.045854],
  [-0.002079, 0.048952, 0.953127],
]

/**
 * How a colour on a screen is seen: in a room of ordinary light, before a grey of medium lightness.
 * The letters are those of the CAM16 colour appearance model.
 */
export const sRgb = viewingConditions()

function viewingConditions() {
  const backgroundY = yFromLstar(50)
  const adaptingLuminance = ((200 / Math.PI) * backgroundY) / 100
  const white = matrixMultiply(whitePoint, conesFromXyz)

  const adaptation = 1 - Math.exp((-adaptingLuminance - 42) / 92) / 3.6
  const discount = white.map((cone) => (adaptation * 100) / cone + 1 - adaptation) as typeof white

  const k = 1 / (5 * adaptingLuminance + 1)
  const k4 = k ** 4
  const fl = k4 * adaptingLuminance + 0.1 * (1 - k4) ** 2 * (5 * adaptingLuminance) ** (1 / 3)

  const n = backgroundY / 100
  const nbb = 0.725 / n ** 0.2
  const [red, green, blue] = white.map((cone, index) =>
    adapted((fl * discount[index]! * cone) / 100),
  ) as typeof white

  return {
    n,
    z: 1.48 + Math.sqrt(n),
    c: 0.69,
    nbb,
    ncb: nbb,
    discount,
    fl,
    aw: ((40 * red + 20 * green + blue) / 20) * nbb,
  }
}

/** The response of a cone to light, which flattens as the light grows. */
export function adapted(light: number): number {
  const power = Math.abs(light) ** 0.42
  return (Math.sign(light) * 400 * power) / (power + 27.13)
}
