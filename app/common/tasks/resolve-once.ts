/** A value that is worked out when it is first asked for, and only once: a failure stays too. */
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
