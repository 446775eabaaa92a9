/** Runs tasks one after another, in the order given. A failed one rejects for its caller, and the next one runs. */
export class Turns {
  #last: Promise<unknown> = Promise.resolve()

  run<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    const result = this.#last.then(task)
    this.#last = result.catch(() => {})
    return result
  }
}
