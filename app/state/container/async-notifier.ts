import { Notifier } from './notifier.ts'

/** What is known of a value that arrives later. While it is loaded again, and after a failure, the last one stays. */
export type Async<T> =
  | { readonly status: 'loading'; readonly value?: T }
  | { readonly status: 'ready'; readonly value: T }
  | { readonly status: 'failed'; readonly value?: T; readonly error: unknown }

/** Tells each value and each failure as it comes, until the returned function is called. */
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
        // What was set in the meantime is newer than what the promise brings.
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
