/** The listeners for the changes of something. */
export class Followers<Change = void> {
  readonly #all = new Set<(change: Change) => void>()

  get isEmpty(): boolean {
    return this.#all.size === 0
  }

  /** Adds a listener, and returns the function that removes it. Bound, so that it suits `useSyncExternalStore`. */
  readonly add = (follower: (change: Change) => void): (() => void) => {
    this.#all.add(follower)
    return () => {
      this.#all.delete(follower)
    }
  }

  tell(change: Change): void {
    for (const follower of this.#all) follower(change)
  }
}
