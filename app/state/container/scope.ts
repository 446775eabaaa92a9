import type { Async } from './async-notifier.ts'
import type { Notifier } from './notifier.ts'
import type { NotifierProvider, Provider } from './provider.ts'

/** The ways to the state. Each works on its own, so that one may take just those that one needs. */
export interface Access {
  /** The value now. */
  readonly read: <T>(provider: Provider<T>) => T
  /** The value once it has been loaded; fails when loading it fails. */
  readonly ready: <T>(provider: Provider<Async<T>>) => Promise<T>
  /** Tells the listener each later change, until the returned function is called. */
  readonly listen: <T>(
    provider: Provider<T>,
    listener: Listener<T>,
    options?: ListenOptions,
  ) => () => void
  /** Whoever owns the state: ask it for a change. */
  readonly notifier: <N extends Notifier<unknown>>(provider: NotifierProvider<N>) => N
}

/** There is no previous value when a listener is told the present one. */
export type Listener<T> = (value: T, previous: T | undefined) => void

export interface ListenOptions {
  /** Tells the listener the present value too, at once. */
  immediately?: boolean
}

/** What a provider's function or a notifier works with. It ends when its value is built anew or disposed. */
export interface Scope extends Access {
  /** The value now; a change of it builds this anew. */
  readonly watch: <T>(provider: Provider<T>) => T
  /** Takes what must be stopped at the end of this scope. Listeners end with it by themselves. */
  readonly onDispose: (stop: () => void) => void
  /** Whether this scope has not ended yet. */
  readonly mounted: boolean
}
