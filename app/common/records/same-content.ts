/**
 * Whether two values are deeply equal. Lists, maps, sets, dates and plain objects are compared by content, anything
 * else by identity. An undefined member equals a missing one.
 */
export function sameContent(a: unknown, b: unknown): boolean {
  // Covers `NaN`, which `===` would call unequal to itself.
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  const kind: unknown = Object.getPrototypeOf(a)
  // The casts below rely on this: from here on, `b` is of the same kind as `a`. A list and a plain
  // object, `[]` and `{}`, part here.
  if (kind !== Object.getPrototypeOf(b)) return false
  if (kind === Object.prototype) return sameMembers(a as Members, b as Members)
  if (Array.isArray(a)) return sameItems(a, b as unknown[])
  if (a instanceof Map) return sameEntries(a, b as Map<unknown, unknown>)
  if (a instanceof Set) return sameElements(a, b as Set<unknown>)
  // Instances of other classes end as unequal, because identity was ruled out at the top.
  return a instanceof Date && a.getTime() === (b as Date).getTime()
}

type Members = Readonly<Record<string, unknown>>

function sameMembers(a: Members, b: Members): boolean {
  for (const key in a) if (!sameContent(a[key], b[key])) return false
  // Shared keys were compared above, so only a defined member that `a` lacks can still differ.
  for (const key in b) if (b[key] !== undefined && !(key in a)) return false
  return true
}

function sameItems(a: readonly unknown[], b: readonly unknown[]): boolean {
  return a.length === b.length && a.every((item, index) => sameContent(item, b[index]))
}

function sameEntries(a: ReadonlyMap<unknown, unknown>, b: ReadonlyMap<unknown, unknown>): boolean {
  if (a.size !== b.size) return false
  // Without `has`, a missing key would pass for one whose value is undefined.
  for (const [key, value] of a) if (!b.has(key) || !sameContent(value, b.get(key))) return false
  return true
}

function sameElements(a: ReadonlySet<unknown>, b: ReadonlySet<unknown>): boolean {
  // `has` finds objects by identity, so equal copies inside two sets don't match.
  return a.size === b.size && [...a].every((element) => b.has(element))
}
