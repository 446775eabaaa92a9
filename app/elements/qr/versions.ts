/** The error correction level: about 15% (M) or 30% (H) of a QR code may be unreadable. */
export type CorrectionLevel = 'M' | 'H'

/** The QR versions 1 to 40, each of which has its own size. */
export const versions = Array.from({ length: 40 }, (_, index) => index + 1)

export const sideOf = (version: number): number => 4 * version + 17

/** The blocks of a version: their number, the correction codewords of each, and the data codewords of all together. */
export function blocksOf(version: number, level: CorrectionLevel) {
  const count = blockCounts[level][version - 1]!
  const correctionLength = correctionLengths[level][version - 1]!
  const dataLength = Math.floor(dataModulesOf(version) / 8) - count * correctionLength
  return { count, correctionLength, dataLength }
}

/** The coordinates of the alignment patterns' centres, for rows and columns alike. */
export function alignmentCentresOf(version: number): number[] {
  if (version === 1) return []
  const gaps = Math.floor(version / 7) + 1
  const last = sideOf(version) - 7
  const step = version === 32 ? 26 : Math.ceil((last - 6) / gaps / 2) * 2
  return [6, ...Array.from({ length: gaps }, (_, index) => last - (gaps - 1 - index) * step)]
}

/** The number of modules that the fixed patterns leave for data. */
function dataModulesOf(version: number): number {
  const side = sideOf(version)
  const centres = alignmentCentresOf(version).length
  const [finders, format, timing] = [3 * 64, 31, 2 * (side - 16)]
  // Alignment patterns on a timing pattern share five modules with it.
  const alignment = centres && 25 * (centres * centres - 3) - 10 * (centres - 2)
  return side * side - finders - format - timing - alignment - (version >= 7 ? 36 : 0)
}

const blockCounts: Record<CorrectionLevel, readonly number[]> = {
  M: [
    1, 1, 1, 2, 2, 4, 4, 4, 5, 5, 5, 8, 9, 9, 10, 10, 11, 13, 14, 16, 17, 17, 18, 20, 21, 23, 25,
    26, 28, 29, 31, 33, 35, 37, 38, 40, 43, 45, 47, 49,
  ],
  H: [
    1, 1, 2, 4, 4, 4, 5, 6, 8, 8, 11, 11, 16, 16, 18, 16, 19, 21, 25, 25, 25, 34, 30, 32, 35, 37,
    40, 42, 45, 48, 51, 54, 57, 60, 63, 66, 70, 74, 77, 81,
  ],
}

/** The number of correction codewords in each block, by version. */
const correctionLengths: Record<CorrectionLevel, readonly number[]> = {
  M: [
    10, 16, 26, 18, 24, 16, 18, 22, 22, 26, 30, 22, 22, 24, 24, 28, 28, 26, 26, 26, 26, 28, 28, 28,
    28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28,
  ],
  H: [
    17, 28, 22, 16, 22, 28, 26, 26, 24, 28, 24, 28, 22, 24, 24, 30, 28, 28, 26, 28, 30, 24, 30, 30,
    30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30,
  ],
}
