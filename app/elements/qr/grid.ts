import { alignmentCentresOf, type CorrectionLevel, sideOf } from './versions.ts'

export const [free, light, dark] = [0, 1, 2]

/** The modules of a QR code that is being built. */
export class Grid {
  readonly size: number
  readonly modules: Uint8Array
  readonly #version: number

  private constructor(version: number) {
    this.#version = version
    this.size = sideOf(version)
    this.modules = new Uint8Array(this.size * this.size)
  }

  /** A grid with finder, alignment and timing patterns. Format and version areas are still light, data modules free. */
  static withPatterns(version: number): Grid {
    const grid = new Grid(version)
    const far = grid.size - 4
    for (const [row, column] of [
      [3, 3],
      [far, 3],
      [3, far],
    ] as const) {
      grid.#placeRings(row, column, [true, true, false, true, false])
    }
    const centres = alignmentCentresOf(version)
    for (const row of centres) {
      for (const column of centres) {
        if (grid.#isFree(row, column)) grid.#placeRings(row, column, [true, false, true])
      }
    }
    for (let at = 8; at < grid.size - 8; at++) {
      grid.#set(at, 6, at % 2 === 0)
      grid.#set(6, at, at % 2 === 0)
    }
    grid.#placeDescription(0, 0, false)
    return grid
  }

  copy(): Grid {
    const grid = new Grid(this.#version)
    grid.modules.set(this.modules)
    return grid
  }

  /** Fills the free modules two columns at a time, from the right, up and down in turn. */
  placeData(codewords: readonly number[]): void {
    let bit = 0
    for (let right = this.size - 1, isUpward = true; right > 0; right -= 2, isUpward = !isUpward) {
      // The timing pattern has a column to itself.
      if (right === 6) right = 5
      for (let step = 0; step < this.size; step++) {
        const row = isUpward ? this.size - 1 - step : step
        for (const column of [right, right - 1]) {
          if (!this.#isFree(row, column)) continue
          this.#set(row, column, hasBit(codewords[bit >> 3] ?? 0, 7 - (bit % 8)))
          bit++
        }
      }
    }
  }

  /** Writes the format and version information. */
  describe(level: CorrectionLevel, mask: number): void {
    const format = withCheckBits((level === 'H' ? 16 : 0) + mask, 0x537, 10) ^ 0x5412
    this.#placeDescription(format, withCheckBits(this.#version, 0x1f25, 12), true)
  }

  #placeDescription(format: number, version: number, hasDarkModule: boolean): void {
    const { size } = this
    for (let bit = 0; bit < 15; bit++) {
      const isDark = hasBit(format, bit)
      this.#set(bit < 6 ? bit : bit < 8 ? bit + 1 : size - 15 + bit, 8, isDark)
      this.#set(8, bit < 8 ? size - 1 - bit : bit === 8 ? 7 : 14 - bit, isDark)
    }
    this.#set(size - 8, 8, hasDarkModule)
    if (this.#version < 7) return
    for (let bit = 0; bit < 18; bit++) {
      const [near, far] = [Math.floor(bit / 3), size - 11 + (bit % 3)]
      this.#set(near, far, hasBit(version, bit))
      this.#set(far, near, hasBit(version, bit))
    }
  }

  /** Draws concentric squares from the centre outwards, cut off at the edge of the code. */
  #placeRings(row: number, column: number, areDark: readonly boolean[]): void {
    const reach = areDark.length - 1
    for (let i = Math.max(0, row - reach); i <= Math.min(this.size - 1, row + reach); i++) {
      for (let j = Math.max(0, column - reach); j <= Math.min(this.size - 1, column + reach); j++) {
        this.#set(i, j, areDark[Math.max(Math.abs(i - row), Math.abs(j - column))]!)
      }
    }
  }

  #isFree(row: number, column: number): boolean {
    return this.modules[row * this.size + column] === free
  }

  #set(row: number, column: number, isDark: boolean): void {
    this.modules[row * this.size + column] = isDark ? dark : light
  }
}

const hasBit = (value: number, bit: number) => ((value >> bit) & 1) === 1

/** Appends the BCH check bits: the remainder of the value's division by the generator. */
function withCheckBits(value: number, generator: number, count: number): number {
  let rest = value
  for (let step = 0; step < count; step++) {
    rest <<= 1
    if (hasBit(rest, count)) rest ^= generator
  }
  return (value << count) | rest
}
