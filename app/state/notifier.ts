import { signal } from '@preact/signals-core'
import { runAfterFrame } from '../common/run-after-frame.ts'
import { sameContent } from '../common/same-content.ts'
import type { Async, Stream } from './async.ts'
import type { Scope } from './scope.ts'

/** Owns a state and the methods that change it. Controllers are notifiers too. */
export abstract class Notifier<T> {
  protected readonly read
  protected readonly ready
  protected readonly watch
  protected readonly listen
  protected readonly notifier
  protected readonly onDispose
  /** Tells changes once a frame: for what changes many times a second and is only shown. */
  protected readonly oncePerFrame: boolean = false
  readonly #scope
  readonly #published = signal<T>()
  #state!: T
  #publishesSoon = false

  constructor(scope: Scope) {
    this.#scope = scope
    this.read = scope.read
    this.ready = scope.ready
    this.watch = scope.watch
    this.listen = scope.listen
    this.notifier = scope.notifier
    this.onDispose = scope.onDispose
  }

  /** Gives the first state. When something changes that was watched here, a new notifier takes over. */
  protected abstract build(previous: T | undefined): T

  /** Whether a change is worth telling. */
  protected differs(previous: T, next: T): boolean {
    return !sameContent(previous, next)
  }

  protected get mounted(): boolean {
    return this.#scope.mounted
  }

  get state(): T {
    return this.#state
  }

  /** Does nothing any more once the notifier isn't mounted. */
  protected set state(next: T) {
    if (!this.mounted) return
    this.#state = next
    if (!this.oncePerFrame) this.#publish()
    else if (!this.#publishesSoon) {
      this.#publishesSoon = true
      runAfterFrame(() => this.#publish())
    }
  }

  #publish(): void {
    this.#publishesSoon = false
    this.#published.value = this.#state
  }

  /** For the provider: begins with the given state, or builds one. */
  static start<T>(notifier: Notifier<T>, previous?: Notifier<T>, given?: { state: T }): void {
    notifier.#state = given ? given.state : notifier.build(previous?.state)
    notifier.#publish()
  }

  /** For the provider, inside a computation: the state to tell, which is the one told before if nothing differs. */
  static told<T>(notifier: Notifier<T>, before: T | undefined): T {
    const state = notifier.#published.value as T
    return before === undefined || notifier.differs(before, state) ? state : before
  }
}

/** A state that anybody may change. */
export abstract class Held<T> extends Notifier<T> {
  set(value: T): void {
    this.state = value
  }

  update(change: (value: T) => T): void {
    this.state = change(this.state)
  }
}

/** A state that is loaded, or follows a stream. */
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
