/*
 * Maps the key of each provider to one element, created on first use, and gives the outside ways
 * to read, change, await and follow it. Reads and notifiers go through `#use`, which keeps the
 * element for a while without a listener, whereas `listen` and `ready` subscribe to it. An element
 * removes itself from the map when it is disposed, so the next use builds a new one.
 */
import { batch, untracked } from '@preact/signals-core'
import { sameContent } from '../../common/records/same-content.ts'
import { attempt, Element } from './element.ts'
import type { Notifier } from './notifier.ts'
import { Provider } from './provider.ts'
import type { Access, Listener } from './scope.ts'

/** Holds the state of the app: each value from its first use until nobody needs it any more. */
export class StateContainer implements Access {
  readonly #elements = new Map<unknown, Element>()
  readonly #overrides: ReadonlyMap<unknown, Provider<unknown>>
  #disposed = false

  constructor(overrides: readonly Override[] = []) {
    this.#overrides = new Map(overrides)
  }

  readonly read: Access['read'] = (provider) => this.#use(provider, (element) => element.value)

  readonly notifier: Access['notifier'] = <N extends Notifier<unknown>>(
    provider: Provider<unknown, N>,
  ) => this.#use(provider, (element) => element.built as N)

  readonly ready: Access['ready'] = async (provider) => {
    // A change may lead to another loading state, so the state is examined anew after each one.
    for (;;) {
      const state = this.read(provider)
      if (state.status === 'ready') return state.value
      if (state.status === 'failed') throw state.error
      await new Promise<void>((resolve) => {
        const stop = this.element(provider).subscribe(() => {
          stop()
          resolve()
        })
      })
    }
  }

  readonly listen: Access['listen'] = <T>(
    provider: Provider<T>,
    listener: Listener<T>,
    { immediately = false } = {},
  ) => {
    const element = this.element(provider)
    let heard: T | undefined
    const stop = element.subscribe(() => {
      const value = element.value
      // A signal from the element doesn't prove a new value for this listener, which may have read
      // it already during an earlier call.
      if (sameContent(heard, value)) return
      const previous = heard
      // Noted before the call, so that a listener that throws is not told the same value again.
      heard = value
      listener(value, previous)
    })
    attempt(() => {
      // If this read fails, `heard` stays undefined and the error is reported as uncaught, while
      // the subscription remains.
      heard = element.value
      if (immediately) listener(heard, undefined)
    })
    return stop
  }

  /** Disposes all values. */
  dispose(): void {
    for (const element of this.#elements.values()) element.dispose()
    this.#disposed = true
  }

  /** For this folder only: the element that holds a provider's value. */
  element<T>(provider: Provider<T>): Element<T> {
    // Overrides are looked up once, so a replacement is not itself replaced.
    const described = this.#overrides.get(provider.key) ?? provider
    const known = this.#elements.get(described.key)
    if (known) return known as Element<T>
    if (this.#disposed) throw new Error('The state was disposed')
    const element = new Element(described, this, () => this.#elements.delete(described.key))
    // Registered before subscribing, which builds the value: a build that asks for its own
    // provider must find this element.
    this.#elements.set(described.key, element)
    if (described.keepAlive) element.subscribe()
    return element as Element<T>
  }

  #use<T, R>(provider: Provider<T>, take: (element: Element<T>) => R): R {
    return untracked(() => {
      const element = this.element(provider)
      // Lingering subscribes and so builds the value. An error is swallowed there and thrown by
      // `take`.
      element.linger()
      return take(element)
    })
  }
}

/** The key of a provider, and the provider that replaces it in one container. */
export type Override = readonly [key: unknown, instead: Provider<unknown>]

/** Gives a provider an initial value, or replaces it by another provider. */
export function override<T>(provider: Provider<T>, by: NoInfer<T> | Provider<T>): Override {
  return [provider.key, by instanceof Provider ? by : provider.startingWith(by)]
}

export { batch }
