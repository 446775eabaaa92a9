import { codewordsOf } from './codewords.ts'
import { dark, free, Grid, light } from './grid.ts'
import { penaltyOf } from './penalty.ts'

/** The modules of a QR code (ISO/IEC 18004), without its quiet zone. */
export interface QrMatrix {
  /** Modules on each side. */
  readonly size: number
  /** Row by row: 2 is dark, 1 is light. */
  readonly modules: Uint8Array
}

export const QrMatrix = {
  /** The smallest QR code for the text, or null if it is too long. High correction allows a logo in the middle. */
  encode(text: string, { highCorrection = false } = {}): QrMatrix | null {
    const level = highCorrection ? 'H' : 'M'
    const content = codewordsOf(text, level)
    if (!content) return null
    const patterns = Grid.withPatterns(content.version)
    const placed = patterns.copy()
    placed.placeData(content.codewords)

    const candidates = masks.map((inverts) => masked(placed, patterns, inverts))
    const penalties = candidates.map(penaltyOf)
    const mask = penalties.indexOf(Math.min(...penalties))
    const best = candidates[mask]!
    best.describe(level, mask)
    return { size: best.size, modules: best.modules }
  },
}

/** The dark modules as SVG path data, which a `Path2D` takes too. A module is one unit wide. */
export function darkModulesPath({ size, modules }: QrMatrix): string {
  const squares = Array.from(modules, (module, at) =>
    module === dark ? `M${at % size} ${Math.floor(at / size)}h1v1h-1z` : '',
  )
  return squares.join('')
}

type Mask = (row: number, column: number) => boolean

/** The eight mask patterns. The format information contains the index. */
const masks: readonly Mask[] = [
  (i, j) => (i + j) % 2 === 0,
  (i) => i % 2 === 0,
  (_, j) => j % 3 === 0,
  (i, j) => (i + j) % 3 === 0,
  (i, j) => (Math.floor(i / 2) + Math.floor(j / 3)) % 2 === 0,
  (i, j) => ((i * j) % 2) + ((i * j) % 3) === 0,
  (i, j) => (((i * j) % 2) + ((i * j) % 3)) % 2 === 0,
  (i, j) => (((i + j) % 2) + ((i * j) % 3)) % 2 === 0,
]

function masked(placed: Grid, patterns: Grid, inverts: Mask): Grid {
  const grid = placed.copy()
  const { size, modules } = grid
  for (let at = 0; at < modules.length; at++) {
    if (patterns.modules[at] === free && inverts(Math.floor(at / size), at % size)) {
      modules[at] = modules[at] === dark ? light : dark
    }
  }
  return grid
}
