/** The list with the item in place of the first one that passes the test; in front when none does. */
export function copyAndPut<T>(list: readonly T[], test: (item: T) => boolean, item: T): T[] {
  const index = list.findIndex(test)
  return index < 0 ? [item, ...list] : list.with(index, item)
}

/** The set without the item, or with it when it wasn't there. */
export function addOrRemove<T>(set: ReadonlySet<T>, item: T): Set<T> {
  const changed = new Set(set)
  if (!changed.delete(item)) changed.add(item)
  return changed
}

/** Sorts ids by their size and texts by their code units, which is the same in every language. */
export const ascending = <T extends string | bigint>(a: T, b: T): number =>
  a < b ? -1 : Number(a > b)
