import { dark, type Grid } from './grid.ts'

/** The penalty of a masked code, for areas of one colour, finder-like patterns and unequal shares of dark and light. */
export function penaltyOf({ size, modules }: Pick<Grid, 'size' | 'modules'>): number {
  const colorAt = (row: number, column: number) =>
    column >= 0 && column < size ? modules[row * size + column] : undefined
  let penalty = 0
  let darkCount = 0
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      const color = colorAt(row, column)
      const isAlike = ([down, right]: Step) => colorAt(row + down, column + right) === color
      const alike = neighbours.filter(isAlike).length
      if (alike > 5) penalty += alike - 2
      if (square.every(isAlike)) penalty += 3
      if (color !== dark) continue
      darkCount++
      if (column + 6 < size && finder.every((is, at) => isAlike([0, at]) === is)) penalty += 40
      if (row + 6 < size && finder.every((is, at) => isAlike([at, 0]) === is)) penalty += 40
    }
  }
  return penalty + 2 * Math.abs((darkCount * 100) / size / size - 50)
}

type Step = readonly [down: number, right: number]

const square: Step[] = [
  [0, 1],
  [1, 0],
  [1, 1],
]
const neighbours: Step[] = [...square, [0, -1], [-1, 0], [-1, -1], [-1, 1], [1, -1]]
/** The dark modules in a row through the middle of a finder pattern. */
const finder = [true, false, true, true, true, false, true]
