interface Ordered {
  /** Lines with the same group, such as a country, stay together. */
  readonly group: string
  /** The delay in milliseconds; null if untested, and below 1 if the test failed. */
  readonly delay: number | null
  readonly isLocked: boolean
}

/** Sorts the groups by their best line, and the lines within each: the fastest first, locked ones last. Stable. */
export function orderSimpleLines<Line>(
  lines: readonly Line[],
  describe: (line: Line) => Ordered,
): Line[] {
  const described = lines.map((line) => ({ line, ...describe(line) }))
  const groups = [...Map.groupBy(described, ({ group }) => group).values()]
  for (const members of groups) members.sort(compare(classOf))
  return groups
    .sort(([a], [b]) => compare(rankOf)(a!, b!))
    .flat()
    .map(({ line }) => line)
}

const compare =
  (placeOf: (line: Ordered) => number) =>
  (a: Ordered, b: Ordered): number =>
    placeOf(a) - placeOf(b) || (isAvailable(a) && isAvailable(b) ? a.delay! - b.delay! : 0)

const isAvailable = ({ isLocked, delay }: Ordered): boolean =>
  !isLocked && delay !== null && delay >= 1

function classOf(line: Ordered): number {
  if (line.isLocked) return 3
  if (line.delay === null) return 1
  return isAvailable(line) ? 0 : 2
}

/** Ranks a group by its best line. Failed and untested lines have the same rank here. */
const rankOf = (best: Ordered): number => (best.isLocked ? 2 : isAvailable(best) ? 0 : 1)
