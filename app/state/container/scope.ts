import type { Async } from './async-notifier.ts'
import type { Notifier } from './notifier.ts'
import type { NotifierProvider, Provider } from './provider.ts'

/** Access to the state. The functions don't depend on `this`, so that they can be destructured. */
export interface Access {
  /** The value now. */
  readonly read: <T>(provider: Provider<T>) => T
  /** The value once it has been loaded; fails when loading it fails. */
  readonly ready: <T>(provider: Provider<Async<T>>) => Promise<T>
  /** Calls the listener after each later change, until the returned function is called. */
  readonly listen: <T>(
    provider: Provider<T>,
    listener: Listener<T>,
    options?: ListenOptions,
  ) => () => void
  /** The notifier that owns the state, for changing it. */
  readonly notifier: <N extends Notifier<unknown>>(provider: NotifierProvider<N>) => N
}

/** `previous` is undefined in a call with the present value (see `immediately`). */
export type Listener<T> = (value: T, previous: T | undefined) => void

export interface ListenOptions {
  /** Also calls the listener at once, with the present value. */
  immediately?: boolean
}

/** The context of a provider's function or a notifier. It ends when the value is rebuilt or disposed. */
export interface Scope extends Access {
  /** The value now. When it changes, this scope's value is built again. */
  readonly watch: <T>(provider: Provider<T>) => T
  /** Registers a clean-up for the end of this scope. Listeners are removed automatically. */
  readonly onDispose: (stop: () => void) => void
  /** Whether this scope has not ended yet. */
  readonly mounted: boolean
}
