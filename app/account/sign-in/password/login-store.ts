import { stringifyJson } from '../../../common/records/json.ts'
import { anyJson, string, type ValueOf } from '../../../common/records/kind.ts'
import { soundListOf } from '../../../common/records/lenient-kinds.ts'
import { record } from '../../../common/records/record.ts'
import { SerialTaskScheduler } from '../../../common/tasks/serial-task-scheduler.ts'
import { platformConfigProvider } from '../../../platform/config/load.ts'
import { migratePlatformCredential, platformCredentialKey } from '../../../platform/credentials.ts'
import { Notifier } from '../../../state/container/notifier.ts'
import { provide } from '../../../state/container/provide.ts'
import { deviceProvider } from '../../../state/machine/device.ts'
import { accountKeys, readKept } from '../../session/token-keys.ts'

/** The credentials of an earlier sign-in on this device. */
const SavedPlatformLogin = record(
  {
    /** The e-mail address as typed. */
    email: string,
    /** Null unless the person chose to have it remembered. */
    password: anyJson
      .through<string | null>(
        (json) => (typeof json === 'string' ? json : null),
        (text) => text,
      )
      .or(null),
  },
  { optional: ['password'] },
)
export interface SavedPlatformLogin extends ValueOf<typeof SavedPlatformLogin> {}

type Logins = readonly SavedPlatformLogin[]
const Logins = soundListOf(SavedPlatformLogin)

const maxLogins = 10

/** Remembers the last logins, so that the page on which people sign in can offer them. */
export class PlatformLoginStore extends Notifier<void> {
  readonly #queue = new SerialTaskScheduler()

  protected override build(): void {}

  /** Returns the remembered logins, the latest first. */
  load(): Promise<Logins> {
    return this.#queue.run(() => this.#read())
  }

  /** Remembers the login of a successful sign-in. */
  record(login: SavedPlatformLogin): Promise<void> {
    const email = login.email.trim()
    return this.#change((logins) => [
      { ...login, email },
      ...logins.filter((other) => !isOf(other, email)),
    ])
  }

  forgetPassword(email: string): Promise<void> {
    return this.#change((logins) =>
      logins.map((login) => (isOf(login, email) ? { ...login, password: null } : login)),
    )
  }

  #change(change: (logins: Logins) => Logins): Promise<void> {
    return this.#queue.run(async () => {
      const logins = change(await this.#read()).slice(0, maxLogins)
      await this.#keys.write(this.#key, stringifyJson(Logins.toJson(logins)))
    })
  }

  async #read(): Promise<Logins> {
    const former = this.read(platformConfigProvider).legacyOrigins.map((origin) =>
      platformCredentialKey('logins', new URL(origin).origin, 1),
    )
    await migratePlatformCredential(former, this.#keys, this.#key)
    const kept = (await readKept(this.#keys, this.#key, Logins)) ?? []
    return kept
      .map((login) => ({ ...login, email: login.email.trim() }))
      .filter(({ email }, at, all) => email && all.findIndex((first) => isOf(first, email)) === at)
      .slice(0, maxLogins)
  }

  get #keys() {
    return this.read(deviceProvider).keys
  }

  get #key() {
    return accountKeys(this.read(platformConfigProvider).platformId).logins
  }
}

/** Whether the login has this e-mail address, regardless of case and outer spaces. */
export const isOf = (login: Pick<SavedPlatformLogin, 'email'>, email: string): boolean =>
  login.email.trim().toLowerCase() === email.trim().toLowerCase()

export const platformLoginStoreProvider = provide(PlatformLoginStore)
