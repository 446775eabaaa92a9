import { computed, effect, type ReadonlySignal, signal, untracked } from '@preact/signals-core'
import type { Provider } from './provider.ts'
import type { Access, Scope } from './scope.ts'

/** How long a value that was only read waits for somebody to listen to it. */
const lingering = 1000

/** What an element needs of its container. */
interface Container extends Access {
  element<T>(provider: Provider<T>): Element<T>
}

/** The value of one provider in one container, from its first use to its disposal. */
export class Element<T = unknown> {
  readonly #provider: Provider<T>
  readonly #container: Container
  readonly #forget: () => void
  readonly #built: ReadonlySignal<unknown>
  readonly #changes: ReadonlySignal<unknown>
  readonly #builds = signal(0)
  #scope: BuildScope | undefined
  #listenedTo = false
  #leaving: ReturnType<typeof setTimeout> | undefined
  #stopLingering: (() => void) | undefined

  constructor(provider: Provider<T>, container: Container, forget: () => void) {
    this.#provider = provider
    this.#container = container
    this.#forget = forget
    let previous: unknown
    this.#built = computed(() => (previous = this.#build(previous)), {
      watched: () => {
        this.#listenedTo = true
        clearTimeout(this.#leaving)
      },
      unwatched: () => {
        this.#listenedTo = false
        // Not at once: who left may come back in the same turn, or hand over to another.
        this.#leaving = setTimeout(() => this.dispose())
      },
    })
    this.#changes = provider.changes(this.#built)
  }

  /** What the value is read from: a notifier, or the value itself. */
  get built(): unknown {
    return untracked(() => this.#built.value)
  }

  get value(): T {
    return this.#provider.value(this.built)
  }

  /** The value for a computation that is to run again when it changes. */
  track(): T {
    dependOn(this.#changes)
    return this.value
  }

  /** Keeps the value alive and calls back after each change, until the returned function is called. */
  subscribe(changed?: () => void): () => void {
    let subscribed = false
    const stop = effect(() => {
      this.#touch()
      if (subscribed && changed) attempt(changed)
      subscribed = true
    })
    this.#stopLingering?.()
    return stop
  }

  /** Keeps a value that nobody listens to for a while: a screen reads first and listens once it is shown. */
  linger(): void {
    if (this.#listenedTo) return
    const stop = effect(() => this.#touch())
    const timer = setTimeout(stop, lingering)
    this.#stopLingering = () => {
      clearTimeout(timer)
      stop()
    }
  }

  dispose(): void {
    this.#stopLingering?.()
    clearTimeout(this.#leaving)
    this.#scope?.end()
    this.#forget()
  }

  #touch(): void {
    try {
      dependOn(this.#changes)
    } catch {
      // The error is for those who read the value.
    }
  }

  #build(previous: unknown): unknown {
    dependOn(this.#builds)
    this.#scope?.end()
    const scope = new BuildScope(this.#container, () => {
      this.#builds.value = this.#builds.peek() + 1
    })
    this.#scope = scope
    try {
      return this.#provider.build(scope, previous)
    } catch (error) {
      scope.end()
      throw error
    } finally {
      scope.building = false
    }
  }
}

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

  readonly listen: Scope['listen'] = (provider, listener, options) => {
    const stop = this.#container.listen(provider, listener, options)
    this.onDispose(stop)
    return stop
  }

  readonly watch: Scope['watch'] = (provider) => {
    if (this.building) return this.#container.element(provider).track()
    // After an `await` no computation is running that could take note of it.
    this.listen(provider, this.#buildAgain)
    return this.read(provider)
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

/** Runs what somebody else has registered. Its failure must not hit whoever is at work here, so it goes uncaught. */
export function attempt(task: () => void): void {
  try {
    untracked(task)
  } catch (error) {
    queueMicrotask(() => {
      throw error
    })
  }
}
