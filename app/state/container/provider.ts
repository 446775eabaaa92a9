import { computed, type ReadonlySignal } from '@preact/signals-core'
import { sameContent } from '../../common/records/same-content.ts'
import { Notifier } from './notifier.ts'
import type { Scope } from './scope.ts'

/** Describes a value of the state. The value itself lives in a container. */
export abstract class Provider<T, Built = unknown> {
  /** Identifies the provider in a container. */
  key: unknown = this
  /** Whether the value stays when nobody listens to it. */
  readonly keepAlive: boolean

  constructor(keepAlive: boolean) {
    this.keepAlive = keepAlive
  }

  /** Builds the value or its notifier, at first use and whenever a watched value has changed. */
  abstract build(scope: Scope, previous: Built | undefined): Built
  abstract value(built: Built): T
  /** The signal that changes whenever listeners must be notified. */
  abstract changes(built: ReadonlySignal<Built>): ReadonlySignal<unknown>
  abstract startingWith(value: T): Provider<T>
}

export class DerivedProvider<T> extends Provider<T, T> {
  readonly #compute

  constructor(compute: (scope: Scope) => T, keepAlive: boolean) {
    super(keepAlive)
    this.#compute = compute
  }

  override build(scope: Scope, previous: T | undefined): T {
    const next = this.#compute(scope)
    return sameContent(previous, next) ? (previous as T) : next
  }

  override value(built: T): T {
    return built
  }

  override changes(built: ReadonlySignal<T>): ReadonlySignal<T> {
    return built
  }

  override startingWith(value: T): Provider<T> {
    return new DerivedProvider(() => value, this.keepAlive)
  }
}

export class NotifierProvider<N extends Notifier<unknown>> extends Provider<N['state'], N> {
  readonly #create
  readonly #given

  constructor(create: (scope: Scope) => N, keepAlive: boolean, given?: { state: N['state'] }) {
    super(keepAlive)
    this.#create = create
    this.#given = given
  }

  override build(scope: Scope, previous: N | undefined): N {
    const notifier = this.#create(scope)
    Notifier.start(notifier, previous, this.#given)
    return notifier
  }

  override value(built: N): N['state'] {
    return built.state
  }

  override changes(built: ReadonlySignal<N>): ReadonlySignal<unknown> {
    let told: N['state']
    return computed(() => {
      told = Notifier.told(built.value, told)
      return told
    })
  }

  override startingWith(state: N['state']): Provider<N['state']> {
    return new NotifierProvider(this.#create, this.keepAlive, { state })
  }
}
