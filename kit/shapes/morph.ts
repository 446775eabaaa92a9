import { Cubic, pathFromCubics } from './cubic.ts'
import { featureMapper } from './feature-mapping.ts'
import { type MeasuredCubic, MeasuredPolygon } from './measured-polygon.ts'
import { positiveModulo } from './outline-progress.ts'
import { interpolate } from './point.ts'
import type { RoundedPolygon } from './rounded-polygon.ts'

/** Ends that lie closer together on the outline count as the same. */
const progressTolerance = 1e-6

/** Turns one shape into another. Making one is costly and worth keeping; asking it for an outline is not. */
export class Morph {
  readonly #pairs: readonly (readonly [start: Cubic, end: Cubic])[]

  constructor(start: RoundedPolygon, end: RoundedPolygon) {
    this.#pairs = match(start, end)
  }

  /** The closed outline between the start shape at 0 and the end shape at 1. */
  asCubics(progress: number): Cubic[] {
    const cubics = this.#pairs.map(
      ([start, end]) =>
        new Cubic(
          interpolate(start.anchor0, end.anchor0, progress),
          interpolate(start.control0, end.control0, progress),
          interpolate(start.control1, end.control1, progress),
          interpolate(start.anchor1, end.anchor1, progress),
        ),
    )
    const last = cubics.pop()
    return last ? [...cubics, last.endingAt((cubics[0] ?? last).anchor0)] : []
  }

  toPath(progress: number): string {
    return pathFromCubics(this.asCubics(progress))
  }
}

/** Cuts both outlines at the same places, so that their curves pair up one to one. */
function match(start: RoundedPolygon, end: RoundedPolygon): [Cubic, Cubic][] {
  const outline1 = MeasuredPolygon.measurePolygon(start)
  const measured2 = MeasuredPolygon.measurePolygon(end)
  const mapper = featureMapper(outline1.features, measured2.features)
  const cut = mapper.map(0)
  const outline2 = measured2.cutAndShift(cut)

  const pairs: [Cubic, Cubic][] = []
  const rest1 = [...outline1.cubics]
  const rest2 = [...outline2.cubics]
  while (rest1.length > 0 && rest2.length > 0) {
    const piece1 = rest1.shift()!
    const piece2 = rest2.shift()!
    // Both ends on the scale of the first outline.
    const end1 = rest1.length === 0 ? 1 : piece1.endOutlineProgress
    const end2 =
      rest2.length === 0 ? 1 : mapper.mapBack(positiveModulo(piece2.endOutlineProgress + cut))
    const end = Math.min(end1, end2)
    pairs.push([
      end1 > end + progressTolerance ? cutOff(piece1, end, rest1) : piece1.cubic,
      end2 > end + progressTolerance
        ? cutOff(piece2, positiveModulo(mapper.map(end) - cut), rest2)
        : piece2.cubic,
    ])
  }
  return pairs
}

/** Returns the part of a curve that ends at `progress`; the remainder goes back to the rest of its outline. */
function cutOff(piece: MeasuredCubic, progress: number, rest: MeasuredCubic[]): Cubic {
  const [before, after] = piece.cutAtProgress(progress)
  rest.unshift(after)
  return before.cubic
}
