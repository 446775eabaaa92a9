/** An LRU cache for results that are costly to compute. */
export class RecentResults<Result> {
  readonly #results = new Map<string, Result>()

  get(key: string, make: () => Result): Result {
    const result = this.#results.get(key) ?? make()
    this.#results.delete(key)
    this.#results.set(key, result)
    if (this.#results.size > maxResults) this.#results.delete(this.#results.keys().next().value!)
    return result
  }
}

const maxResults = 32
