/** Replaces the first item that passes the test, or puts the new one first. Returns a copy. */
export function copyAndPut<T>(list: readonly T[], test: (item: T) => boolean, item: T): T[] {
  const index = list.findIndex(test)
  return index < 0 ? [item, ...list] : list.with(index, item)
}

/** Returns a copy of the set in which the item is toggled. */
export function addOrRemove<T>(set: ReadonlySet<T>, item: T): Set<T> {
  const changed = new Set(set)
  if (!changed.delete(item)) changed.add(item)
  return changed
}

/** A comparator for `sort`. Texts are compared by code units, so that the order is the same in every language. */
export const ascending = <T extends string | bigint>(a: T, b: T): number =>
  a < b ? -1 : Number(a > b)
