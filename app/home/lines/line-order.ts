interface Ordered {
  /** Lines of the same group stay together. */
  readonly group: string
  /** In milliseconds; null without a test, and below 1 when it failed. */
  readonly delay: number | null
  readonly isLocked: boolean
}

/** What can be used best comes first, group by group. Lines that are equal stay in the order in which they came. */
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

/** A group counts as its best line does, though one that failed is no worse than one that was never tested. */
const rankOf = (best: Ordered): number => (best.isLocked ? 2 : isAvailable(best) ? 0 : 1)
