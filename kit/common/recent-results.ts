/** Keeps what was costly to make, for as long as it is among the latest that were asked for. */
export class RecentResults<Result> {
  readonly #known = new Map<string, Result>()

  get(key: string, make: () => Result): Result {
    const result = this.#known.get(key) ?? make()
    this.#known.delete(key)
    this.#known.set(key, result)
    if (this.#known.size > mostKnown) this.#known.delete(this.#known.keys().next().value!)
    return result
  }
}

const mostKnown = 32
