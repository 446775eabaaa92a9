/** Runs at most `limit` tasks at once. The others wait in the order of their calls. */
export class TaskPool {
  readonly #limit: number
  #running = 0
  readonly #waiting: (() => void)[] = []

  constructor(limit: number) {
    this.#limit = limit
  }

  /** The number of tasks that would start at once. */
  get idleSlots(): number {
    return this.#limit - this.#running
  }

  async run<T>(task: () => Promise<T>): Promise<T> {
    if (this.#running < this.#limit) this.#running++
    else await new Promise<void>((start) => this.#waiting.push(start))
    try {
      return await task()
    } finally {
      // The slot passes to the next in line, so that no newcomer takes it in between.
      const startNext = this.#waiting.shift()
      if (startNext) startNext()
      else this.#running--
    }
  }
}
