/** Runs one task at a time. Concurrent callers share its result. */
export class SharedTask<T> {
  #run: { readonly stop: AbortController; readonly outcome: Promise<T> } | undefined

  get running(): Promise<T> | undefined {
    return this.#run?.outcome
  }

  run(task: (signal: AbortSignal) => Promise<T>): Promise<T> {
    if (this.#run) return this.#run.outcome
    const stop = new AbortController()
    const outcome = task(stop.signal).finally(() => {
      if (this.#run?.stop === stop) this.#run = undefined
    })
    this.#run = { stop, outcome }
    return outcome
  }

  /** Aborts the running task. The next call starts a new one. */
  drop(): void {
    this.#run?.stop.abort()
    this.#run = undefined
  }
}
