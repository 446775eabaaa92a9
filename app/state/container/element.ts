import { computed, effect, type ReadonlySignal, signal, untracked } from '@preact/signals-core'
import type { Provider } from './provider.ts'
import type { Access, Scope } from './scope.ts'

/** How long a value without listeners is kept after it was read, in milliseconds. */
const lingering = 1000

/** The value of one provider in one container, from its first use to its disposal. */
export class Element<T = unknown> {
  readonly #provider: Provider<T>
  readonly #container: Container
  readonly #forget: () => void
  readonly #built: ReadonlySignal<unknown>
  readonly #changes: ReadonlySignal<unknown>
  readonly #outdated = signal(0)
  #scope: BuildScope | undefined
  #previous: unknown
  readonly #listeners = new Set<() => void>()
  #stopFollowing: (() => void) | undefined
  #listenedTo = false
  #leaving: Timer
  #stopLingering: (() => void) | undefined

  constructor(provider: Provider<T>, container: Container, forget: () => void) {
    this.#provider = provider
    this.#container = container
    this.#forget = forget
    this.#built = computed(() => this.#build(), {
      watched: () => {
        this.#listenedTo = true
        clearTimeout(this.#leaving)
      },
      unwatched: () => {
        this.#listenedTo = false
        // Deferred, since another listener may be added in the same turn.
        this.#leaving = setTimeout(() => this.dispose())
      },
    })
    this.#changes = provider.changes(this.#built)
  }

  /** What the value is read from: a notifier, or the value itself. */
  get built(): unknown {
    return this.#built.value
  }

  get value(): T {
    return this.#provider.value(this.built)
  }

  /** The value for a computation, which runs again when the value changes. */
  track(): T {
    dependOn(this.#changes)
    return untracked(() => this.value)
  }

  /** Keeps the value alive, and calls back after each change, until the returned function is called. */
  subscribe(changed: () => void = () => {}): () => void {
    const listener = () => changed()
    this.#listeners.add(listener)
    if (this.#listeners.size === 1) this.#stopFollowing = this.#follow()
    this.#stopLingering?.()
    return () => {
      if (this.#listeners.delete(listener) && this.#listeners.size === 0) this.#stopFollowing?.()
    }
  }

  /** Keeps a value without listeners for a while: a component reads it first, and listens once it is mounted. */
  linger(): void {
    if (this.#listenedTo) return
    const stop = this.subscribe()
    const timer = setTimeout(stop, lingering)
    this.#stopLingering = () => {
      clearTimeout(timer)
      stop()
    }
  }

  dispose(): void {
    this.#stopLingering?.()
    this.#stopFollowing?.()
    clearTimeout(this.#leaving)
    this.#scope?.end()
    this.#forget()
  }

  #follow(): () => void {
    let following = false
    return effect(() => {
      try {
        dependOn(this.#changes)
      } catch {
        // The error is thrown where the value is read.
      }
      if (following) for (const listener of this.#listeners) attempt(listener)
      following = true
    })
  }

  #build(): unknown {
    dependOn(this.#outdated)
    this.#scope?.end()
    const scope = new BuildScope(this.#container, () => {
      this.#outdated.value = this.#outdated.peek() + 1
    })
    this.#scope = scope
    try {
      this.#previous = this.#provider.build(scope, this.#previous)
      return this.#previous
    } finally {
      scope.building = false
    }
  }
}

interface Container extends Access {
  element<T>(provider: Provider<T>): Element<T>
}

type Timer = ReturnType<typeof setTimeout> | undefined

class BuildScope implements Scope {
  readonly read
  readonly ready
  readonly notifier
  building = true
  mounted = true
  readonly #container: Container
  readonly #buildAgain: () => void
  readonly #stops: (() => void)[] = []

  constructor(container: Container, buildAgain: () => void) {
    this.#container = container
    this.#buildAgain = buildAgain
    this.read = container.read
    this.ready = container.ready
    this.notifier = container.notifier
  }

  readonly watch: Scope['watch'] = (provider) => {
    const element = this.#container.element(provider)
    if (this.building) return element.track()
    // Signals don't track reads after an `await`, so this listens explicitly.
    this.onDispose(element.subscribe(this.#buildAgain))
    return this.read(provider)
  }

  readonly listen: Scope['listen'] = (provider, listener, options) => {
    const stop = this.#container.listen(provider, listener, options)
    this.onDispose(stop)
    return stop
  }

  readonly onDispose: Scope['onDispose'] = (stop) => {
    if (this.mounted) this.#stops.push(stop)
    else stop()
  }

  end(): void {
    this.mounted = false
    for (const stop of this.#stops.splice(0).reverse()) attempt(stop)
  }
}

const dependOn = (signal: ReadonlySignal<unknown>): unknown => signal.value

/** Runs a callback. If it throws, the error is reported as uncaught and the caller goes on. */
export function attempt(task: () => void): void {
  try {
    untracked(task)
  } catch (error) {
    queueMicrotask(() => {
      throw error
    })
  }
}
