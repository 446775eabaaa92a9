/** A value that is computed at its first use, and only once. A failure is remembered too. */
export class ResolveOnce<T> {
  readonly #resolve: () => Promise<T>
  #value: Promise<T> | undefined

  constructor(resolve: () => Promise<T>) {
    this.#resolve = resolve
  }

  get value(): Promise<T> {
    this.#value ??= this.#resolve()
    return this.#value
  }
}
