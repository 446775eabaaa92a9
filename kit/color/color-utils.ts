import { clamp } from '../motion/clamp.ts'

/** A colour as one number, 0xAARRGGBB. */
export type Color = number

/** Linear red, green and blue, 0 to 100 each. */
export type LinearRgb = readonly [red: number, green: number, blue: number]

export type Matrix = readonly [LinearRgb, LinearRgb, LinearRgb]

const xyzFromLinearRgb: Matrix = [
  [0.41233895, 0.35762064, 0.18051042],
  [0.2126, 0.7152, 0.0722],
  [0.01932141, 0.11916382, 0.95034478],
]

/** The white of a screen (D65) in XYZ. */
export const whitePoint = [95.047, 100, 108.883] as const

const epsilon = 216 / 24389
const kappa = 24389 / 27

/** Converts an 8-bit sRGB channel to linear light, 0 to 100. */
export function linearized(component: number): number {
  const value = component / 255
  return value <= 0.040449936 ? (value / 12.92) * 100 : ((value + 0.055) / 1.055) ** 2.4 * 100
}

/** Converts linear light to an sRGB channel, 0 to 1. */
export function gammaEncoded(linear: number): number {
  const value = linear / 100
  return value <= 0.0031308 ? value * 12.92 : 1.055 * value ** (1 / 2.4) - 0.055
}

/** Converts linear light to the nearest 8-bit sRGB channel. */
function delinearized(linear: number): number {
  return clamp(Math.round(gammaEncoded(linear) * 255), 0, 255)
}

export function argbFromLinrgb([red, green, blue]: LinearRgb): Color {
  return opaque(delinearized(red), delinearized(green), delinearized(blue))
}

export function xyzFromArgb(argb: Color): [x: number, y: number, z: number] {
  return matrixMultiply(
    [linearized((argb >> 16) & 0xff), linearized((argb >> 8) & 0xff), linearized(argb & 0xff)],
    xyzFromLinearRgb,
  )
}

export function labFromArgb(argb: Color): [lstar: number, a: number, b: number] {
  const [x, y, z] = xyzFromArgb(argb)
  const fx = labF(x / whitePoint[0])
  const fy = labF(y / whitePoint[1])
  const fz = labF(z / whitePoint[2])
  return [116 * fy - 16, 500 * (fx - fy), 200 * (fy - fz)]
}

/** The lightness of a colour, 0 for black to 100 for white. */
export function lstarFromArgb(argb: Color): number {
  return lstarFromY(xyzFromArgb(argb)[1])
}

export function lstarFromY(y: number): number {
  return 116 * labF(y / 100) - 16
}

export function yFromLstar(lstar: number): number {
  const f = (lstar + 16) / 116
  const cube = f * f * f
  return 100 * (cube > epsilon ? cube : (116 * f - 16) / kappa)
}

/** The grey with this lightness. */
export function argbFromLstar(lstar: number): Color {
  const channel = delinearized(yFromLstar(lstar))
  return opaque(channel, channel, channel)
}

export function matrixMultiply(
  [x, y, z]: LinearRgb,
  [first, second, third]: Matrix,
): [number, number, number] {
  return [
    x * first[0] + y * first[1] + z * first[2],
    x * second[0] + y * second[1] + z * second[2],
    x * third[0] + y * third[1] + z * third[2],
  ]
}

/** The same angle between 0 (included) and 360 (excluded). */
export function sanitizeDegrees(degrees: number): number {
  const rest = degrees % 360
  return rest < 0 ? rest + 360 : rest
}

function labF(t: number): number {
  return t > epsilon ? t ** (1 / 3) : (kappa * t + 16) / 116
}

function opaque(red: number, green: number, blue: number): Color {
  return (0xff000000 | (red << 16) | (green << 8) | blue) >>> 0
}
