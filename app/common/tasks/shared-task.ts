/** Runs one task at a time: whoever asks while it is under way shares its outcome. */
export class SharedTask<T> {
  #running: Promise<T> | undefined

  run(task: () => Promise<T>): Promise<T> {
    this.#running ??= task().finally(() => {
      this.#running = undefined
    })
    return this.#running
  }
}
