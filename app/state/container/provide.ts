import { type Async, AsyncNotifier, type Stream } from './async-notifier.ts'
import { Held, type Notifier } from './notifier.ts'
import { DerivedProvider, NotifierProvider, type Provider } from './provider.ts'
import type { Scope } from './scope.ts'

/** A value that anybody may set. */
export function hold<T>(initial: T, { keepAlive = true }: Life = {}): NotifierProvider<Held<T>> {
  return new NotifierProvider((scope) => new HeldValue(scope, initial), keepAlive)
}

/** A value computed from others, when it is needed and one of them has changed. */
export function derive<T>(
  compute: (scope: Scope) => T,
  { keepAlive = false }: Life = {},
): Provider<T> {
  return new DerivedProvider(compute, keepAlive)
}

/** A value that is loaded or follows a stream, again after each change of a watched value. */
export function load<T>(
  start: (scope: Scope) => Promise<T> | Stream<T>,
  { keepAlive = false }: Life = {},
): Provider<Async<T>> {
  return new NotifierProvider((scope) => new LoadedValue(scope, start), keepAlive)
}

/** The state of a notifier. */
export function provide<N extends Notifier<unknown>>(
  notifier: new (scope: Scope) => N,
  { keepAlive = true }: Life = {},
): NotifierProvider<N> {
  return new NotifierProvider((scope) => new notifier(scope), keepAlive)
}

export interface Life {
  /** Whether the value stays when nobody listens to it. */
  keepAlive?: boolean
}

/**
 * Provides a separate value for each combination of arguments, which are compared by content: plain values, lists and
 * plain objects. `member` must return a new provider with each call.
 */
export function family<Args extends readonly unknown[], P extends Provider<unknown>>(
  member: (...args: Args) => P,
): (...args: Args) => P {
  const name = ++families
  return (...args) => {
    const provider = member(...args)
    provider.key = name + textOf(args)
    return provider
  }
}

let families = 0

/** Serialises arguments to a key that is equal for equal content. */
function textOf(value: unknown): string {
  if (typeof value === 'string') return JSON.stringify(value)
  if (typeof value === 'bigint') return `${value}n`
  if (Object(value) !== value) return String(value)
  if (Array.isArray(value)) return `[${value.map(textOf).join()}]`
  if (Object.getPrototypeOf(value) !== Object.prototype) {
    throw new TypeError('The members of a family are told apart by plain values only')
  }
  const members = Object.entries(value as object).filter(([, member]) => member !== undefined)
  const texts = members.map(([name, member]) => `${JSON.stringify(name)}:${textOf(member)}`)
  return `{${texts.sort().join()}}`
}

class HeldValue<T> extends Held<T> {
  readonly #initial

  constructor(scope: Scope, initial: T) {
    super(scope)
    this.#initial = initial
  }

  protected override build(): T {
    return this.#initial
  }
}

class LoadedValue<T> extends AsyncNotifier<T> {
  readonly #start

  constructor(scope: Scope, start: (scope: Scope) => Promise<T> | Stream<T>) {
    super(scope)
    this.#start = () => start(scope)
  }

  protected override load(): Promise<T> | Stream<T> {
    return this.#start()
  }
}
