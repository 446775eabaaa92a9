import { accountEmailProvider } from '../account/session/signed-in.ts'
import { accountKeys } from '../account/session/token-keys.ts'
import { parseJson, stringifyJson } from '../common/records/json.ts'
import type { Kind } from '../common/records/kind.ts'
import { SerialTaskScheduler } from '../common/tasks/serial-task-scheduler.ts'
import { unappliedChangeProvider } from '../connection/page-gone.ts'
import { setupActionProvider } from '../connection/setup/setup-action.ts'
import { platformConfigProvider } from '../platform/config/load.ts'
import { type Async, AsyncNotifier } from '../state/container/async-notifier.ts'
import { initProvider } from '../state/global-state.ts'
import { deviceProvider } from '../state/machine/device.ts'

/** A setting of one account, kept in the machine's key store. It survives a sign-out, for that account's next sign-in. */
export abstract class AccountSetting<T> extends AsyncNotifier<T> {
  protected abstract readonly kind: Kind<T>
  protected abstract readonly initial: T
  protected abstract key(keys: ReturnType<typeof accountKeys>, email: string): string
  /** Throws when the value is invalid, or the account may not set it. */
  protected abstract check(value: T): void
  readonly #queue = new SerialTaskScheduler()

  /** Starts without the previous value, which may belong to another account. */
  protected override build(): Async<T> {
    return super.build(undefined)
  }

  protected override async load(): Promise<T> {
    const email = this.watch(accountEmailProvider)
    if (email === null) return this.initial
    const text = await this.read(deviceProvider).keys.read(this.#keyOf(email))
    return text === undefined ? this.initial : this.kind.fromJson(parseJson(text))
  }

  /** Reads the setting again after a failure. */
  reload(): void {
    this.state = this.build()
  }

  /** Stores the value for the account with this e-mail address. Throws when another one is signed in by now. */
  save(email: string, value: T): Promise<void> {
    return this.#queue.run(async () => {
      const isStillTheirs = () => this.mounted && this.read(accountEmailProvider) === email
      if (!isStillTheirs()) throw new Error('Another account is signed in')
      this.check(value)
      const text = stringifyJson(this.kind.toJson(value))
      const before = this.state
      // While the setting is "loading", a new configuration waits for it.
      const storing: Async<T> = { status: 'loading', value: before.value }
      this.notifier(unappliedChangeProvider).mark()
      this.state = storing
      try {
        await this.read(deviceProvider).keys.write(this.#keyOf(email), text)
        if (isStillTheirs()) this.value = value
      } finally {
        if (this.state === storing) this.state = before
        // Not during the launch, which applies the stored setting itself.
        if (this.read(initProvider))
          void this.notifier(setupActionProvider).applyProfile({ silence: true })
      }
    })
  }

  #keyOf(email: string): string {
    return this.key(accountKeys(this.read(platformConfigProvider).platformId), email)
  }
}
