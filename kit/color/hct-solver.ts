import {
  argbFromLinrgb,
  argbFromLstar,
  type Color,
  gammaEncoded,
  type LinearRgb,
  linearized,
  type Matrix,
  matrixMultiply,
  sanitizeDegrees,
  yFromLstar,
} from './color-utils.ts'
import { adapted, sRgb } from './viewing-conditions.ts'

/** The colour of this hue and tone with the wanted chroma, or with the highest one that exists in sRGB. */
export function solveToInt(hue: number, chroma: number, tone: number): Color {
  if (chroma < 0.0001 || tone < 0.0001 || tone > 99.9999) return argbFromLstar(tone)
  const radians = (sanitizeDegrees(hue) / 180) * Math.PI
  const y = yFromLstar(tone)
  return argbFromLinrgb(findByLightness(radians, chroma, y) ?? bisectToLimit(y, radians))
}

const linearRgbFromCones: Matrix = [
  [1373.2198709594231, -1100.4251190754821, -7.278681089101213],
  [-271.815969077903, 559.6580465940733, -32.46047482791194],
  [1.9622899599665666, -57.173814538844006, 308.7233197812385],
]

const conesFromLinearRgb: Matrix = [
  [0.001200833568784504, 0.002389694492170889, 0.0002795742885861124],
  [0.0005891086651375999, 0.0029785502573438758, 0.0003270666104008398],
  [0.00010146692491640572, 0.0005364214359186694, 0.0032979401770712076],
]

/** The weights of linear red, green and blue in the luminance of a colour. */
const luminance = [0.2126, 0.7152, 0.0722] as const

/** The linear values between two 8-bit channel values: plane 0 lies between 0 and 1. */
const criticalPlanes = Array.from({ length: 255 }, (_, level) => linearized(level + 0.5))

/** Newton's method on the lightness of the appearance model. Returns undefined for a colour outside sRGB. */
function findByLightness(hue: number, chroma: number, y: number): LinearRgb | undefined {
  const { n, z, c, nbb, ncb, aw } = sRgb
  const tInner = 1 / (1.64 - 0.29 ** n) ** 0.73
  const p1 = ((Math.cos(hue + 2) + 3.8) / 4) * (50000 / 13) * ncb
  const sin = Math.sin(hue)
  const cos = Math.cos(hue)

  let j = 11 * Math.sqrt(y)
  for (let step = 0; step < 5; step++) {
    const normalized = j / 100
    const t = ((chroma / Math.sqrt(normalized)) * tInner) ** (1 / 0.9)
    const p2 = (aw * normalized ** (1 / c / z)) / nbb
    const gamma = (23 * (p2 + 0.305) * t) / (23 * p1 + 11 * t * cos + 108 * t * sin)
    const a = gamma * cos
    const b = gamma * sin
    const linear = matrixMultiply(
      [
        unadapted((460 * p2 + 451 * a + 288 * b) / 1403),
        unadapted((460 * p2 - 891 * a - 261 * b) / 1403),
        unadapted((460 * p2 - 220 * a - 6300 * b) / 1403),
      ],
      linearRgbFromCones,
    )
    if (linear[0] < 0 || linear[1] < 0 || linear[2] < 0) return undefined
    const found = luminance[0] * linear[0] + luminance[1] * linear[1] + luminance[2] * linear[2]
    if (found <= 0) return undefined
    if (step === 4 || Math.abs(found - y) < 0.002) {
      return linear[0] > 100.01 || linear[1] > 100.01 || linear[2] > 100.01 ? undefined : linear
    }
    j -= ((found - y) * j) / (2 * found)
  }
  return undefined
}

function unadapted(response: number): number {
  const size = Math.abs(response)
  return Math.sign(response) * Math.max(0, (27.13 * size) / (400 - size)) ** (1 / 0.42)
}

/** The purest colour of a hue and luminance: it lies on the surface of the RGB cube. */
function bisectToLimit(y: number, targetHue: number): LinearRgb {
  let [left, right] = bisectToSegment(y, targetHue)
  let leftHue = hueOf(left)
  for (const axis of [0, 1, 2] as const) {
    if (left[axis] === right[axis]) continue
    const rising = left[axis] < right[axis]
    let leftPlane = rising ? planeBelow(left[axis]) : planeAbove(left[axis])
    let rightPlane = rising ? planeAbove(right[axis]) : planeBelow(right[axis])
    for (let step = 0; step < 8 && Math.abs(rightPlane - leftPlane) > 1; step++) {
      const plane = Math.floor((leftPlane + rightPlane) / 2)
      const middle = lerpPoint(left, right, axis, criticalPlanes[plane]!)
      const middleHue = hueOf(middle)
      if (inCyclicOrder(leftHue, targetHue, middleHue)) {
        right = middle
        rightPlane = plane
      } else {
        left = middle
        leftHue = middleHue
        leftPlane = plane
      }
    }
  }
  return [(left[0] + right[0]) / 2, (left[1] + right[1]) / 2, (left[2] + right[2]) / 2]
}

/** Two points of one luminance on the cube's edges whose hues enclose the target. */
function bisectToSegment(y: number, targetHue: number): [left: LinearRgb, right: LinearRgb] {
  const [first, ...others] = edgePoints(y)
  let left = first!
  let right = first!
  let leftHue = hueOf(left)
  let rightHue = leftHue
  let uncut = true
  for (const middle of others) {
    const middleHue = hueOf(middle)
    if (!uncut && !inCyclicOrder(leftHue, middleHue, rightHue)) continue
    uncut = false
    if (inCyclicOrder(leftHue, targetHue, middleHue)) {
      right = middle
      rightHue = middleHue
    } else {
      left = middle
      leftHue = middleHue
    }
  }
  return [left, right]
}

/** Where the plane of one luminance cuts the twelve edges of the cube. */
function edgePoints(y: number): LinearRgb[] {
  const [red, green, blue] = luminance
  const corners = [0, 100].flatMap((a) => [0, 100].map((b) => [a, b] as const))
  return [
    ...corners.map(([g, b]): LinearRgb => [(y - g * green - b * blue) / red, g, b]),
    ...corners.map(([b, r]): LinearRgb => [r, (y - r * red - b * blue) / green, b]),
    ...corners.map(([r, g]): LinearRgb => [r, g, (y - r * red - g * green) / blue]),
  ].filter((point) => point.every((channel) => channel >= 0 && channel <= 100))
}

function hueOf(linear: LinearRgb): number {
  const cones = matrixMultiply(linear, conesFromLinearRgb)
  const red = adapted(cones[0])
  const green = adapted(cones[1])
  const blue = adapted(cones[2])
  return Math.atan2((red + green - 2 * blue) / 9, (11 * red - 12 * green + blue) / 11)
}

function inCyclicOrder(a: number, b: number, c: number): boolean {
  return turnTo(b - a) < turnTo(c - a)
}

function turnTo(angle: number): number {
  return (angle + Math.PI * 8) % (Math.PI * 2)
}

function planeBelow(linear: number): number {
  return Math.floor(gammaEncoded(linear) * 255 - 0.5)
}

function planeAbove(linear: number): number {
  return Math.ceil(gammaEncoded(linear) * 255 - 0.5)
}

/** The point between two others whose channel on one axis has this value. */
function lerpPoint(from: LinearRgb, to: LinearRgb, axis: 0 | 1 | 2, value: number): LinearRgb {
  const t = (value - from[axis]) / (to[axis] - from[axis])
  return [
    from[0] + (to[0] - from[0]) * t,
    from[1] + (to[1] - from[1]) * t,
    from[2] + (to[2] - from[2]) * t,
  ]
}
