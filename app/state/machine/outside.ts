import { Notifier } from '../container/notifier.ts'
import { provide } from '../container/provide.ts'
import { deviceProvider } from './device.ts'

/** Leads out of the app, where nothing can be taken back. */
class Outside extends Notifier<void> {
  readonly #begun = new Map<string, Promise<unknown>>()

  protected override build(): void {}

  /** Opens a link with whatever the system has for it, such as the browser. */
  open(url: string): Promise<void> {
    return this.once(url, async () => this.read(deviceProvider).links.open(url))
  }

  /** Does something once for a double tap: whoever asks for the same until half a second after it shares the outcome. */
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
