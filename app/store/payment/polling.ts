/** In milliseconds. */
const pollEvery = 2000
const pollsInRun = 60

/** Asks again and again, in runs of limited length, and never twice at once. */
export class Polling {
  readonly #ask
  readonly #onRunOut
  #run: { readonly end: AbortController; polls: number; isAsking: boolean } | undefined
  #timer: ReturnType<typeof setInterval> | undefined

  /** Asking must not fail. Its signal is aborted when nobody waits for the answer any more. */
  constructor(ask: (signal: AbortSignal) => Promise<void>, onRunOut = () => {}) {
    this.#ask = ask
    this.#onRunOut = onRunOut
  }

  get isRunning(): boolean {
    return this.#timer !== undefined
  }

  /** Ends the run before it. The first poll comes after a while. */
  begin(): void {
    this.end()
    this.#run = { end: new AbortController(), polls: 0, isAsking: false }
    this.#timer = setInterval(() => void this.poll(), pollEvery)
  }

  async poll(): Promise<void> {
    const run = this.#run
    if (!run || run.isAsking || !this.isRunning) return
    if (run.polls === pollsInRun) {
      this.pause()
      return this.#onRunOut()
    }
    run.polls++
    run.isAsking = true
    await this.#ask(run.end.signal)
    run.isAsking = false
  }

  /** An answer that is on its way still counts. */
  pause(): void {
    clearInterval(this.#timer)
    this.#timer = undefined
  }

  end(): void {
    this.pause()
    this.#run?.end.abort()
  }
}
