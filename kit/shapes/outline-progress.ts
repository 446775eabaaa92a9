import { distanceTolerance } from './point.ts'

// A position on an outline is the share of its length that lies before it. It starts again at 0 after a full round.

export function positiveModulo(value: number): number {
  const rest = value % 1
  return rest < 0 ? (rest + 1) % 1 : rest
}

export function progressDistance(one: number, other: number): number {
  const distance = Math.abs(one - other)
  return Math.min(distance, 1 - distance)
}

/** Whether a position lies on the way from one to another, which may lead over the start. */
export function progressInRange(progress: number, from: number, to: number): boolean {
  return to >= from ? progress >= from && progress <= to : progress >= from || progress <= to
}

/** Makes sure that positions follow one another round the outline, at most once round. */
export function validateProgress(values: readonly number[]): void {
  if (values.length === 0) throw new RangeError('List is empty.')
  const fail = (problem: string) =>
    new RangeError(`FloatMapping - ${problem}: ${values.join(', ')}`)
  let previous = values.at(-1)!
  let wraps = 0
  for (const value of values) {
    if (!(value >= 0 && value < 1)) throw fail('Progress outside of range')
    if (progressDistance(value, previous) <= distanceTolerance) {
      throw fail('Progress repeats a value')
    }
    if (value < previous && ++wraps > 1) throw fail('Progress wraps more than once')
    previous = value
  }
}

/** Maps a position between two outlines, linearly between the known pairs of positions. */
export function linearMap(
  xValues: readonly number[],
  yValues: readonly number[],
  x: number,
): number {
  const next = (index: number) => (index + 1) % xValues.length
  const segment = xValues.findIndex((start, index) =>
    progressInRange(x, start, xValues[next(index)]!),
  )
  if (segment < 0) throw new Error('segmentStartIndex not found.')
  const startX = xValues[segment]!
  const startY = yValues[segment]!
  const sizeX = positiveModulo(xValues[next(segment)]! - startX)
  const sizeY = positiveModulo(yValues[next(segment)]! - startY)
  const position = sizeX < 0.001 ? 0.5 : positiveModulo(x - startX) / sizeX
  return positiveModulo(startY + sizeY * position)
}

export type ProgressPair = readonly [source: number, target: number]

/** Maps positions on one outline to the matching ones on another, and back. */
export class DoubleMapper {
  readonly #sourceValues: readonly number[]
  readonly #targetValues: readonly number[]

  constructor(pairs: readonly ProgressPair[]) {
    this.#sourceValues = pairs.map(([source]) => source)
    this.#targetValues = pairs.map(([, target]) => target)
    validateProgress(this.#sourceValues)
    validateProgress(this.#targetValues)
  }

  map(progress: number): number {
    return linearMap(this.#sourceValues, this.#targetValues, progress)
  }

  mapBack(progress: number): number {
    return linearMap(this.#targetValues, this.#sourceValues, progress)
  }
}
