import { computed, type ReadonlySignal } from '@preact/signals-core'
import { sameContent } from '../common/same-content.ts'
import type { Async, Stream } from './async.ts'
import { AsyncNotifier, Held, Notifier } from './notifier.ts'
import type { Scope } from './scope.ts'

/** Describes a value of the state; the value itself lives in a container. */
export abstract class Provider<T, Built = unknown> {
  /** For a container, providers with the same key are one. */
  key: unknown = this
  /** Whether the value stays when nobody listens to it. */
  readonly keepAlive: boolean

  constructor(keepAlive: boolean) {
    this.keepAlive = keepAlive
  }

  /** Makes what the value is read from; made anew when something changes that was watched. */
  abstract build(scope: Scope, previous: Built | undefined): Built
  abstract value(built: Built): T
  /** Changes whenever listeners are to be told. */
  abstract changes(built: ReadonlySignal<Built>): ReadonlySignal<unknown>
  abstract startingWith(value: T): Provider<T>
}

export interface Life {
  keepAlive?: boolean
}

/** A value that anybody may set. */
export function hold<T>(initial: T, { keepAlive = true }: Life = {}): NotifierProvider<Held<T>> {
  return new NotifierProvider((scope) => new Plain(scope, initial), keepAlive)
}

/** A value computed from others. It is computed again only when one of them changed. */
export function derive<T>(
  compute: (scope: Scope) => T,
  { keepAlive = false }: Life = {},
): Provider<T> {
  return new DerivedProvider(compute, keepAlive)
}

/** A value that is loaded, and loaded again when something changes that it watched. */
export function load<T>(
  start: (scope: Scope) => Promise<T>,
  { keepAlive = false }: Life = {},
): Provider<Async<T>> {
  return new NotifierProvider((scope) => new Loaded(scope, start), keepAlive)
}

/** The latest value of a stream. */
export function follow<T>(
  start: (scope: Scope) => Stream<T>,
  { keepAlive = false }: Life = {},
): Provider<Async<T>> {
  return new NotifierProvider((scope) => new Loaded(scope, start), keepAlive)
}

/** The state of a notifier. */
export function provide<N extends Notifier<unknown>>(
  notifier: new (scope: Scope) => N,
  { keepAlive = true }: Life = {},
): NotifierProvider<N> {
  return new NotifierProvider((scope) => new notifier(scope), keepAlive)
}

class DerivedProvider<T> extends Provider<T, T> {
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
    return computed(() => (told = Notifier.told(built.value, told)))
  }

  override startingWith(state: N['state']): NotifierProvider<N> {
    return new NotifierProvider(this.#create, this.keepAlive, { state })
  }
}

class Plain<T> extends Held<T> {
  readonly #initial

  constructor(scope: Scope, initial: T) {
    super(scope)
    this.#initial = initial
  }

  protected override build(): T {
    return this.#initial
  }
}

class Loaded<T> extends AsyncNotifier<T> {
  readonly #load

  constructor(scope: Scope, load: (scope: Scope) => Promise<T> | Stream<T>) {
    super(scope)
    this.#load = () => load(scope)
  }

  protected override load(): Promise<T> | Stream<T> {
    return this.#load()
  }
}
