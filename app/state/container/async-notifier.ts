import { Notifier } from './notifier.ts'

/** The state of an asynchronous value. While it is reloaded, and after a failure, it keeps the last value. */
export type Async<T> =
  | { readonly status: 'loading'; readonly value?: T }
  | { readonly status: 'ready'; readonly value: T }
  | { readonly status: 'failed'; readonly value?: T; readonly error: unknown }

/** Reports each value and each failure, until the returned function is called. */
export type Stream<T> = (tell: (value: T) => void, fail: (error: unknown) => void) => () => void

/** Owns a state that is loaded, or that follows a stream. */
export abstract class AsyncNotifier<T> extends Notifier<Async<T>> {
  protected abstract load(): Promise<T> | Stream<T>

  /** What was loaded or set last. */
  get value(): T | undefined {
    return this.state.value
  }

  protected set value(value: T) {
    this.state = { status: 'ready', value }
  }

  protected override build(previous: Async<T> | undefined): Async<T> {
    const loading: Async<T> = { status: 'loading', value: previous?.value }
    this.state = loading
    const tell = (value: T) => {
      this.value = value
    }
    const fail = (error: unknown) => {
      this.state = { status: 'failed', value: this.value, error }
    }
    try {
      const source = this.load()
      if (typeof source === 'function') {
        this.onDispose(source(tell, fail))
      } else {
        // Ignores the promise once the state was set by other means, since that is newer.
        const isAwaited = () => this.state === loading
        source.then(
          (value) => isAwaited() && tell(value),
          (error: unknown) => isAwaited() && fail(error),
        )
      }
    } catch (error) {
      fail(error)
    }
    return this.state
  }
}
