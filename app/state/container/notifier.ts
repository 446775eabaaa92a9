import { signal } from '@preact/signals-core'
import { sameContent } from '../../common/records/same-content.ts'
import { runAfterFrame } from '../../common/tasks/run-after-frame.ts'
import type { Scope } from './scope.ts'

/** Owns a state and the methods that change it. Controllers are notifiers too. */
export abstract class Notifier<T> {
  protected readonly read
  protected readonly ready
  protected readonly watch
  protected readonly listen
  protected readonly notifier
  protected readonly onDispose
  /** Whether listeners are notified once a frame at most, for a state that changes many times a second. */
  protected readonly oncePerFrame: boolean = false
  readonly #scope
  readonly #published = signal<T>()
  #publishesSoon = false
  #state!: T

  constructor(scope: Scope) {
    this.#scope = scope
    this.read = scope.read
    this.ready = scope.ready
    this.watch = scope.watch
    this.listen = scope.listen
    this.notifier = scope.notifier
    this.onDispose = scope.onDispose
  }

  /** Returns the initial state. When a watched value changes, a new notifier replaces this one. */
  protected abstract build(previous: T | undefined): T

  /** Whether to notify listeners of the change. */
  protected differs(previous: T, next: T): boolean {
    return !sameContent(previous, next)
  }

  /** False once this notifier was disposed or replaced, so that its state has no effect any more. */
  protected get mounted(): boolean {
    return this.#scope.mounted
  }

  get state(): T {
    return this.#state
  }

  protected set state(next: T) {
    this.#state = next
    if (!this.oncePerFrame) {
      this.#publish()
    } else if (!this.#publishesSoon) {
      this.#publishesSoon = true
      runAfterFrame(() => this.#publish())
    }
  }

  /** Changes some fields of a state that is a record. */
  protected change(fields: Partial<NoInfer<T> & object>): void {
    this.state = { ...this.state, ...fields }
  }

  #publish(): void {
    this.#publishesSoon = false
    this.#published.value = this.#state
  }

  /** For the provider: sets the given state, or else builds the initial one. */
  static start<T>(notifier: Notifier<T>, previous?: Notifier<T>, given?: { state: T }): void {
    notifier.#state = given ? given.state : notifier.build(previous?.state)
    notifier.#publish()
  }

  /**
   * For the provider, in a computation: the state for listeners. Without a difference it is the previous one, so that
   * they aren't notified.
   */
  static told<T>(notifier: Notifier<T>, before: T | undefined): T {
    const state = notifier.#published.value as T
    return before === undefined || notifier.differs(before, state) ? state : before
  }
}

/** Owns a state that anybody may change. */
export abstract class Held<T> extends Notifier<T> {
  set(value: T): void {
    this.state = value
  }

  update(change: (value: T) => T): void {
    this.state = change(this.state)
  }
}
