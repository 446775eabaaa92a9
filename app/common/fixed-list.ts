/**
 * A list that drops its oldest items beyond a limit; a limit of 0 keeps all.
 *
 * `append` and `replace` return a new object that shares the items. So a state with thousands of entries can change
 * without copying them.
 */
export class FixedList<T> {
  readonly limit: number
  readonly #items: T[]
  #revision = 0
  #view: readonly T[] | undefined

  /** Takes over the given array without copying it. */
  constructor(limit: number, list: T[] = []) {
    this.limit = limit
    this.#items = list
    truncate(list, limit)
  }

  get list(): readonly T[] {
    this.#view ??= [...this.#items]
    return this.#view
  }

  at(index: number): T | undefined {
    return this.#items[index]
  }

  add(item: T): void {
    this.#items.push(item)
    truncate(this.#items, this.limit)
    this.#view = undefined
  }

  append(item: T): FixedList<T> {
    this.add(item)
    return this.#next()
  }

  /** Replaces the items at these indexes. */
  replace(changes: ReadonlyMap<number, T>): FixedList<T> {
    for (const [index, item] of changes) {
      if (!(index in this.#items)) throw new RangeError(`No item at ${index}`)
      this.#items[index] = item
    }
    this.#view = undefined
    return this.#next()
  }

  clear(): void {
    this.#items.length = 0
    this.#view = undefined
  }

  copyWith(): FixedList<T> {
    return new FixedList(this.limit, [...this.#items])
  }

  /** Whether both are the same version of the same list. Contents are not compared. */
  equals(other: FixedList<T>): boolean {
    return this.#items === other.#items && this.#revision === other.#revision
  }

  #next(): FixedList<T> {
    const next = new FixedList(this.limit, this.#items)
    next.#revision = this.#revision + 1
    return next
  }
}

/** Removes the oldest items of a list until it keeps the limit; a limit of 0 keeps all. */
export function truncate(list: unknown[], limit: number): void {
  // `splice` would move all remaining items each time a log line is added.
  if (limit !== 0) while (list.length > limit) list.shift()
}
