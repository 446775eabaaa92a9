import { commonPrint } from '../common/log/log.ts'
import { Notifier } from './container/notifier.ts'
import { derive, family, provide } from './container/provide.ts'
import { coreStatusProvider } from './core-status.ts'

/** The keys of the resources that are being updated. Several updates of one may run at the same time. */
export class UpdatingKeys extends Notifier<ReadonlySet<string>> {
  readonly #updates = new Map<string, Updates>()

  protected override build(): ReadonlySet<string> {
    this.listen(coreStatusProvider, (status) => {
      if (status !== 'connected') this.stopKeys(this.keysOf('core'))
    })
    this.onDispose(() => this.stopKeys([...this.#updates.keys()]))
    return new Set()
  }

  /** Returns the token that ends this update. */
  start(key: string, scope: UpdatingScope = 'local'): symbol {
    const token = Symbol(key)
    const { tokens = new Set<symbol>(), expiry } = this.#updates.get(key) ?? {}
    clearTimeout(expiry)
    this.#updates.set(key, {
      scope,
      tokens: tokens.add(token),
      expiry: scope === 'core' ? setTimeout(() => this.#expire(key), updateTimeoutMs) : undefined,
    })
    this.#publish()
    return token
  }

  stop(key: string, token: symbol): void {
    const tokens = this.#updates.get(key)?.tokens
    if (tokens?.delete(token) && tokens.size === 0) this.stopKeys([key])
  }

  /** Ends all updates of the keys. */
  stopKeys(keys: readonly string[]): void {
    for (const key of keys) {
      clearTimeout(this.#updates.get(key)?.expiry)
      this.#updates.delete(key)
    }
    this.#publish()
  }

  /** Ends an update after a timeout, in case the core never reports its end. */
  #expire(key: string): void {
    commonPrint.log(`discard stale updating state: ${key}`, 'warning')
    this.stopKeys([key])
  }

  keysOf(scope: UpdatingScope): string[] {
    return [...this.state].filter((key) => this.#updates.get(key)?.scope === scope)
  }

  #publish(): void {
    this.state = new Set(this.#updates.keys())
  }
}

/** Whether the core or the app itself updates a resource. */
export type UpdatingScope = 'core' | 'local'

interface Updates {
  readonly scope: UpdatingScope
  readonly tokens: Set<symbol>
  readonly expiry: ReturnType<typeof setTimeout> | undefined
}

const updateTimeoutMs = 180_000

export const updatingKeysProvider = provide(UpdatingKeys)

export const isUpdatingProvider = family((key: string) =>
  derive(({ watch }) => watch(updatingKeysProvider).has(key)),
)
