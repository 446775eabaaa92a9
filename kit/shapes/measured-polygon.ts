/*
 * Gives every curve and corner of an outline a position from 0 to 1, by its share of the total
 * length. `measurePolygon` adds up the curve lengths to get there, and `cutAndShift` moves the
 * start elsewhere by cutting one curve and renumbering the rest. Measuring and cutting both go
 * through `walk`, so that they agree on what length means. Nothing is changed in place: a shifted
 * outline is a new one, except where there is nothing to shift.
 */
import { clamp } from '../motion/clamp.ts'
import type { Cubic } from './cubic.ts'
import { positiveModulo } from './outline-progress.ts'
import { distanceTolerance } from './point.ts'
import type { CornerFeature, RoundedPolygon } from './rounded-polygon.ts'

/** A corner and where it lies on its outline. */
export interface ProgressableFeature {
  readonly progress: number
  readonly feature: CornerFeature
}

/** A curve and the part of the outline that it covers. */
export class MeasuredCubic {
  readonly cubic: Cubic
  readonly startOutlineProgress: number
  readonly endOutlineProgress: number
  /**
   * In the units of the shape, unlike the two positions, which are shares of the whole outline.
   */
  readonly measuredSize: number

  constructor(cubic: Cubic, startOutlineProgress: number, endOutlineProgress: number) {
    if (endOutlineProgress < startOutlineProgress) {
      throw new RangeError(
        'endOutlineProgress is expected to be equal or greater than startOutlineProgress',
      )
    }
    this.cubic = cubic
    this.startOutlineProgress = startOutlineProgress
    this.endOutlineProgress = endOutlineProgress
    this.measuredSize = measureCubic(cubic)
  }

  cutAtProgress(outlineProgress: number): [MeasuredCubic, MeasuredCubic] {
    const { startOutlineProgress: start, endOutlineProgress: end } = this
    const progress = clamp(outlineProgress, start, end)
    // From a share of the outline to a length on this curve: for a curve from 0.2 to 0.4 with size
    // 10, a cut at 0.25 lies 2.5 from its start.
    const length = ((progress - start) / (end - start)) * this.measuredSize
    const t = findCubicCutPoint(this.cubic, length)
    if (t < 0 || t > 1) {
      throw new RangeError('Cubic cut point is expected to be between 0 and 1.')
    }
    const [before, after] = this.cubic.split(t)
    // Both pieces take over the cutting position, so together they cover just what this curve did.
    return [new MeasuredCubic(before, start, progress), new MeasuredCubic(after, progress, end)]
  }
}

/** An outline whose curves and corners know how far along it they lie. */
export class MeasuredPolygon {
  readonly features: readonly ProgressableFeature[]
  readonly cubics: readonly MeasuredCubic[]

  /** `outlineProgress` tells where each curve begins, and 1 for the end of the last. */
  private constructor(
    features: readonly ProgressableFeature[],
    cubics: readonly Cubic[],
    outlineProgress: readonly number[],
  ) {
    this.features = features
    // A curve that covers nothing is left out, and the next begins where the one before it ended.
    const kept = cubics.flatMap((cubic, index) => {
      // `outlineProgress` has one entry more than there are curves. With 0, 0.3, 0.3, 1 the second
      // curve is dropped, and the third runs from 0.3 to 1.
      const end = outlineProgress[index + 1]!
      return end - outlineProgress[index]! > distanceTolerance ? [{ cubic, end }] : []
    })
    // The first curve begins at exactly 0 and the last ends at exactly 1, whatever rounding or
    // dropped curves left there.
    this.cubics = kept.map(
      ({ cubic, end }, index) =>
        new MeasuredCubic(cubic, kept[index - 1]?.end ?? 0, index === kept.length - 1 ? 1 : end),
    )
  }

  static measurePolygon(polygon: RoundedPolygon): MeasuredPolygon {
    const cubics = polygon.features.flatMap((feature) => feature.cubics)
    // Running totals: lengths 2, 3 and 5 give 0, 2, 5, 10, and divided by the last one 0, 0.2,
    // 0.5, 1.
    const measures = [0]
    for (const cubic of cubics) measures.push(measures.at(-1)! + measureCubic(cubic))
    const outlineProgress = measures.map((measure) => measure / measures.at(-1)!)

    const features: ProgressableFeature[] = []
    let first = 0
    for (const feature of polygon.features) {
      if (feature.kind === 'corner') {
        // The middle curve stands for the corner. Of a rounded corner's three curves that is the
        // arc, and the corner's position is halfway along it.
        const middle = first + Math.floor(feature.cubics.length / 2)
        const progress = (outlineProgress[middle]! + outlineProgress[middle + 1]!) / 2
        features.push({ progress: positiveModulo(progress), feature })
      }
      // Counts the curves of edges too, as `first` is an index into the list of all curves.
      first += feature.cubics.length
    }
    return new MeasuredPolygon(features, cubics, outlineProgress)
  }

  /** The same outline, begun at another point. */
  cutAndShift(cuttingPoint: number): MeasuredPolygon {
    if (cuttingPoint < 0 || cuttingPoint > 1) {
      throw new RangeError('Cutting point is expected to be between 0 and 1')
    }
    // The outline already begins there, and a cut would only leave a sliver.
    if (cuttingPoint < distanceTolerance) return this

    // Where two curves meet at the cutting point the first is taken. Its second piece then covers
    // nothing, and the constructor leaves it out.
    const target = this.cubics.findIndex(
      ({ startOutlineProgress, endOutlineProgress }) =>
        startOutlineProgress <= cuttingPoint && cuttingPoint <= endOutlineProgress,
    )
    const [before, after] = this.cubics[target]!.cutAtProgress(cuttingPoint)
    const others = [...this.cubics.slice(target + 1), ...this.cubics.slice(0, target)]
    // After a cut at 0.37 a curve that ended at 0.5 ends at 0.13, and one that ended at 0.2 ends
    // at 0.83.
    const shifted = (progress: number) => positiveModulo(progress - cuttingPoint)
    return new MeasuredPolygon(
      this.features.map(({ progress, feature }) => ({ progress: shifted(progress), feature })),
      [after, ...others, before].map(({ cubic }) => cubic),
      [0, ...[after, ...others].map((cubic) => shifted(cubic.endOutlineProgress)), 1],
    )
  }
}

/** The length of a curve, taken along three chords. */
function measureCubic(cubic: Cubic): number {
  // No chord reaches an infinite length, so the walk goes to the end and returns the total.
  return walk(cubic, Number.POSITIVE_INFINITY).length
}

/** The parameter t at which a curve reaches a length from its start. */
export function findCubicCutPoint(cubic: Cubic, length: number): number {
  return walk(cubic, length).t
}

const chords = 3

/**
 * Follows the curve chord by chord until `length` is used up, and returns the parameter there and
 * the length covered.
 */
function walk(cubic: Cubic, length: number): { t: number; length: number } {
  let total = 0
  let remainder = length
  let previous = cubic.anchor0
  for (let index = 1; index <= chords; index++) {
    const point = cubic.pointOnCurve(index / chords)
    const chord = point.minus(previous).getDistance()
    if (chord >= remainder) {
      // Goes back from the chord's end by the part not needed. With three chords of 2 and a length
      // of 3, the second chord is half used: 2/3 - (1 - 1/2) / 3 = 0.5.
      return { t: index / chords - (1 - remainder / chord) / chords, length }
    }
    remainder -= chord
    total += chord
    previous = point
  }
  // The curve is shorter than asked, so its end is the answer.
  return { t: 1, length: total }
}
