/** Those who want to hear of each change of something. */
export class Followers<Change = void> {
  readonly #all = new Set<(change: Change) => void>()

  get isEmpty(): boolean {
    return this.#all.size === 0
  }

  /** Until the function it returns is called. It can be handed on as it is, also to `useSyncExternalStore`. */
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
