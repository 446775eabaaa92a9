import { smoothRectangle } from '../shapes/smooth-rectangle.ts'

/** A small mark beside an illustration, drawn within a unit around its centre. */
export interface Mark {
  readonly path: string
  /** The stroke width; a filled mark has none. */
  readonly weight?: number
  readonly faint?: boolean
}

const dot = { path: circle(0.5) }
const ring = { path: circle(0.36), weight: 0.28 }
const tile = { path: smoothRectangle(-0.5, -0.5, 0.5, 0.5, 0.3), faint: true }
const plus = { path: 'M-.37 0H.37M0-.37V.37', weight: 0.26 }
const dash = { path: 'M-.38 0H.38', weight: 0.24, faint: true }
const wave = { path: 'M-.5 0Q-.25-.5 0 0T.5 0', weight: 0.2, faint: true }

function circle(radius: number): string {
  return `M${-radius} 0a${radius} ${radius} 0 0 1 ${2 * radius} 0a${radius} ${radius} 0 0 1 ${-2 * radius} 0Z`
}

/** Where a mark is, measured from the centre of the illustration, its size, and how it is turned, in radians. */
export type Accent = readonly [mark: Mark, x: number, y: number, size: number, turn: number]

/** Each illustration gets the marks of one of these layouts. */
export const accentLayouts: readonly (readonly Accent[])[] = [
  [
    [dot, -0.42, -0.2, 0.05, 0],
    [ring, 0.43, 0.12, 0.075, 0],
    [tile, -0.33, 0.35, 0.12, 0.26],
  ],
  [
    [plus, 0.38, -0.36, 0.09, 0],
    [dot, 0.46, -0.1, 0.04, 0],
    [dash, -0.4, 0.3, 0.12, -0.8],
    [ring, -0.38, -0.36, 0.06, 0],
  ],
  [
    [wave, -0.38, -0.38, 0.15, 0],
    [dot, 0.4, 0.34, 0.06, 0],
    [dot, 0.46, 0.18, 0.035, 0],
    [plus, -0.43, 0.2, 0.09, 0.4],
  ],
  [
    [ring, 0.37, -0.37, 0.1, 0],
    [dash, 0.42, 0.28, 0.1, 1.1],
    [dot, -0.44, -0.05, 0.045, 0],
    [tile, -0.38, 0.36, 0.08, -0.4],
  ],
  [
    [tile, 0.38, -0.36, 0.11, 0.4],
    [wave, -0.36, 0.4, 0.16, -0.2],
    [dot, -0.42, -0.28, 0.05, 0],
  ],
  [
    [dot, -0.33, -0.4, 0.07, 0],
    [dot, -0.46, -0.22, 0.035, 0],
    [plus, 0.42, 0.3, 0.09, 0.3],
    [dash, 0.38, -0.38, 0.11, 0.8],
  ],
  [
    [plus, -0.4, -0.33, 0.1, 0],
    [ring, 0.42, 0.33, 0.085, 0],
    [wave, 0.36, -0.4, 0.14, 0.2],
    [dot, -0.44, 0.26, 0.04, 0],
  ],
  [
    [ring, -0.36, 0.38, 0.11, 0],
    [dot, 0.4, -0.34, 0.06, 0],
    [tile, 0.46, -0.12, 0.06, 0.3],
    [dash, -0.44, -0.2, 0.1, 1.4],
  ],
]
