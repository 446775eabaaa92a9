/** Runs tasks one after another, in the order given. A failed one is its caller's affair and stops nobody. */
export class Turns {
  #last: Promise<unknown> = Promise.resolve()

  run<Result>(task: () => Result | Promise<Result>): Promise<Result> {
    const result = this.#last.then(task)
    this.#last = result.catch(() => {})
    return result
  }
}
