import { Notifier } from '../container/notifier.ts'
import { provide } from '../container/provide.ts'
import { deviceProvider } from './device.ts'

/** Opens links and other things outside of the app, once for a double tap. */
class Outside extends Notifier<void> {
  readonly #begun = new Map<string, Promise<unknown>>()

  protected override build(): void {}

  /** Opens a link with whatever the system has for it, such as the browser. */
  open(url: string): Promise<void> {
    return this.once(url, async () => this.read(deviceProvider).links.open(url))
  }

  /** Shares the outcome of a task with calls of the same name, until half a second after the task has ended. */
  once<T>(name: string, task: () => Promise<T>): Promise<T> {
    const begun = this.#begun.get(name) as Promise<T> | undefined
    if (begun) return begun
    const outcome = task()
    this.#begun.set(name, outcome)
    const forget = () => setTimeout(() => this.#begun.delete(name), 500)
    outcome.then(forget, forget)
    return outcome
  }
}

export const outsideProvider = provide(Outside)
