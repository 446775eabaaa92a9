/** Runs tasks one after another. A task that fails tells its own caller and holds up nobody. */
export class SerialTaskScheduler {
  #last: Promise<unknown> = Promise.resolve()

  run<T>(task: () => Promise<T>): Promise<T> {
    const result = this.#last.then(task)
    this.#last = result.catch(() => {})
    return result
  }
}
