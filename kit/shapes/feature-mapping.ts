/*
 * Decides which corner of one shape turns into which corner of another. Corners are paired
 * greedily, nearest first, and a pair is kept only if the order around both outlines stays the
 * same; corners left without a partner are simply absent from the result. `doMapping` yields the
 * pairs as positions on the outlines, and `featureMapper` wraps them for mapping positions in both
 * directions.
 */
import type { ProgressableFeature } from './measured-polygon.ts'
import {
  DoubleMapper,
  type ProgressPair,
  progressDistance,
  progressInRange,
} from './outline-progress.ts'
import { distanceTolerance, type Point } from './point.ts'
import type { Feature } from './rounded-polygon.ts'

/** Matches the corners of two shapes, so that each turns into one that lies close by and bends the same way. */
export function featureMapper(
  features1: readonly ProgressableFeature[],
  features2: readonly ProgressableFeature[],
): DoubleMapper {
  return new DoubleMapper(doMapping(features1, features2))
}

/** Pairs of positions on the two outlines, in the order of the first. */
export function doMapping(
  features1: readonly ProgressableFeature[],
  features2: readonly ProgressableFeature[],
): ProgressPair[] {
  // Only corners that bend the same way are compared, so a bump never turns into a dent.
  const candidates = features1
    .flatMap((f1) =>
      features2
        .filter((f2) => f2.feature.convex === f1.feature.convex)
        .map((f2) => ({ f1, f2, distance: distanceBetween(f1.feature, f2.feature) })),
    )
    .sort((one, other) => one.distance - other.distance)

  const [only] = candidates
  // Without any match, positions are mapped to themselves.
  if (!only) {
    return [
      [0, 0],
      [0.5, 0.5],
    ]
  }
  // A single match fixes only the rotation, so the points half an outline away are paired too: 0.2
  // with 0.9 also gives 0.7 with 0.4.
  if (candidates.length === 1) {
    const { f1, f2 } = only
    return [
      [f1.progress, f2.progress],
      [(f1.progress + 0.5) % 1, (f2.progress + 0.5) % 1],
    ]
  }

  const mapping: ProgressPair[] = []
  const used1 = new Set<ProgressableFeature>()
  const used2 = new Set<ProgressableFeature>()
  for (const { f1, f2 } of candidates) {
    // The nearest pairs come first, so a corner that is already taken has got the closest partner
    // that fitted.
    if (used1.has(f1) || used2.has(f2)) continue
    const pair: ProgressPair = [f1.progress, f2.progress]
    const position = insertionIndex(mapping, f1.progress)
    if (!fits(pair, position, mapping)) continue
    // Inserting at this position keeps the mapping sorted by its first value, on which the search
    // for neighbours relies.
    mapping.splice(position, 0, pair)
    used1.add(f1)
    used2.add(f2)
  }
  return mapping
}

/** Whether a pair can join the mapping without touching its neighbours or crossing them. */
function fits(
  [source, target]: ProgressPair,
  position: number,
  mapping: readonly ProgressPair[],
): boolean {
  const count = mapping.length
  if (count === 0) return true
  // Outlines are closed, so the neighbours wrap: at position 0 the one before is the last pair,
  // and at the end the one after is the first.
  const before = mapping[(position + count - 1) % count]!
  const after = mapping[position % count]!
  const touches = [before, after].some(
    ([otherSource, otherTarget]) =>
      progressDistance(source, otherSource) < distanceTolerance ||
      progressDistance(target, otherTarget) < distanceTolerance,
  )
  // With one pair in place any second one keeps the order, since two points on a ring cannot
  // cross.
  return !touches && (count === 1 || progressInRange(target, before[1], after[1]))
}

function insertionIndex(mapping: readonly ProgressPair[], source: number): number {
  if (mapping.some(([other]) => other === source)) {
    throw new Error("There can't be two features with the same progress.")
  }
  const index = mapping.findIndex(([other]) => other > source)
  return index < 0 ? mapping.length : index
}

function distanceBetween(one: Feature, other: Feature): number {
  const between = featureRepresentativePoint(one).minus(featureRepresentativePoint(other))
  // The square of the distance, which sorts just as the distance does and spares a root.
  return between.dot(between)
}

function featureRepresentativePoint({ cubics }: Feature): Point {
  // Halfway between the ends of the corner's curves, which must number at least one.
  return cubics[0]!.anchor0.plus(cubics.at(-1)!.anchor1).dividedBy(2)
}
