/** Runs tasks one after another. A failed one rejects its own promise, and the next still runs. */
export class SerialTaskScheduler {
  #last: Promise<unknown> = Promise.resolve()

  run<T>(task: () => Promise<T>): Promise<T> {
    const result = this.#last.then(task)
    this.#last = result.catch(() => {})
    return result
  }
}
