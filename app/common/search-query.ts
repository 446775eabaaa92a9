/** A search text, split into its words. */
export class SearchQuery {
  readonly #terms: readonly string[]

  constructor(text: string) {
    this.#terms = text.toLowerCase().split(/\s+/).filter(Boolean)
  }

  get isNotEmpty(): boolean {
    return this.#terms.length > 0
  }

  /** Whether every word occurs in one of the fields. */
  matches(fields: readonly (string | null | undefined)[]): boolean {
    const text = fields
      .filter((field) => typeof field === 'string')
      .join('\n')
      .toLowerCase()
    return this.#terms.every((term) => text.includes(term))
  }
}

export function whereMatches<T>(
  items: readonly T[],
  query: SearchQuery,
  fieldsOf: (item: T) => readonly (string | null | undefined)[],
): readonly T[] {
  return query.isNotEmpty ? items.filter((item) => query.matches(fieldsOf(item))) : items
}
