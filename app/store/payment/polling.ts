const pollIntervalMs = 2000
const maxPolls = 60

/** Polls every two seconds, with one request at a time, up to a maximum number of polls. */
export class Polling {
  readonly #ask
  readonly #onMaxPolls
  #run: { readonly end: AbortController; polls: number; isAsking: boolean } | undefined
  #timer: ReturnType<typeof setInterval> | undefined

  /** `ask` must not throw. Its signal is aborted when the answer isn't needed any more. */
  constructor(ask: (signal: AbortSignal) => Promise<void>, onMaxPolls = () => {}) {
    this.#ask = ask
    this.#onMaxPolls = onMaxPolls
  }

  get isRunning(): boolean {
    return this.#timer !== undefined
  }

  /** Starts again from zero. The first poll follows after one interval. */
  begin(): void {
    this.end()
    this.#run = { end: new AbortController(), polls: 0, isAsking: false }
    this.#timer = setInterval(() => void this.poll(), pollIntervalMs)
  }

  async poll(): Promise<void> {
    const run = this.#run
    if (!run || run.isAsking || !this.isRunning) return
    if (run.polls === maxPolls) {
      this.pause()
      return this.#onMaxPolls()
    }
    run.polls++
    run.isAsking = true
    await this.#ask(run.end.signal)
    run.isAsking = false
  }

  /** Stops polling, without aborting a running request. */
  pause(): void {
    clearInterval(this.#timer)
    this.#timer = undefined
  }

  end(): void {
    this.pause()
    this.#run?.end.abort()
  }
}
