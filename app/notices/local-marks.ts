import { platformAccountProvider } from '../account/session/signed-in.ts'
import { show } from '../common/date-time.ts'
import { toSha256 } from '../common/encodings/to-sha256.ts'
import { logFailure } from '../common/log/log.ts'
import type { Preferences } from '../common/machine/preferences.ts'
import { platformInstallationProvider } from '../platform/api-provider.ts'
import { platformConfigProvider } from '../platform/config/load.ts'
import { serviceNow } from '../platform/service-clock.ts'
import type { Access } from '../state/container/scope.ts'
import { preferencesProvider } from '../state/machine/preferences.ts'
import { isRequired, type PlatformNotificationItem } from './item.ts'

/**
 * The marks that this machine stores for one reader: which notices were read, sent or shown. An account has two names, its
 * session and its e-mail address, which is unknown until its plan has been loaded. Marks are stored under both.
 */
export class LocalMarks {
  readonly #preferences
  readonly #readers

  /** Returns the marks of the signed-in account, or of the guest. */
  static async ofReader(access: Pick<Access, 'read' | 'ready'>): Promise<LocalMarks> {
    const preferences = access.read(preferencesProvider)
    return new LocalMarks(preferences, (await identityKeys(access)).map(digestOf))
  }

  private constructor(preferences: Preferences, readers: readonly string[]) {
    this.#preferences = preferences
    this.#readers = readers
  }

  /** Adds the marks of a guest, which the service doesn't store. */
  async withGuestMarks(item: PlatformNotificationItem): Promise<PlatformNotificationItem> {
    const [read, acknowledged] = await Promise.all([
      item.read || this.#has(`guest.read.${item.id}`),
      item.acknowledged || this.#has(`guest.ack.${item.id}`),
    ])
    return { ...item, read, acknowledged }
  }

  async markAsGuest(mark: 'read' | 'ack', ids: readonly string[]): Promise<void> {
    await Promise.all(ids.map((id) => this.#set(`guest.${mark}.${id}`, true)))
  }

  /** The service's time of the last feed. */
  async lastSync(): Promise<number | undefined> {
    const times = await this.#under((reader) => this.#preferences.getNoticeSync(reader))
    return times.find((time) => time !== undefined)
  }

  async markSync(time: number): Promise<void> {
    await this.#under((reader) => this.#preferences.saveNoticeSync(reader, time))
  }

  wasSent(item: PlatformNotificationItem): Promise<boolean> {
    return this.#has(`sent.${versionOf(item)}`)
  }

  markSent(item: PlatformNotificationItem): Promise<void> {
    return this.#set(`sent.${versionOf(item)}`, true)
  }

  /** Whether the notice has already popped up as often as its frequency allows. */
  async wasShown(item: PlatformNotificationItem): Promise<boolean> {
    const mark = showingOf(item)
    return mark !== null && (await this.#has(`popup.${versionOf(item)}`, mark))
  }

  async markShown(item: PlatformNotificationItem): Promise<void> {
    const mark = showingOf(item)
    if (mark !== null) await this.#set(`popup.${versionOf(item)}`, mark)
  }

  async #has(name: string, mark: true | string = true): Promise<boolean> {
    const found = await this.#under((reader) => this.#preferences.hasNoticeMark(reader, name, mark))
    return found.includes(true)
  }

  async #set(name: string, mark: true | string): Promise<void> {
    await this.#under((reader) => this.#preferences.saveNoticeMark(reader, name, mark))
  }

  #under<Result>(use: (reader: string) => Promise<Result>): Promise<Result[]> {
    return Promise.all(this.#readers.map(use))
  }
}

/** Identifies the reader. Uses the first configured origin, because the current one changes after a failure. */
async function identityKeys({ read, ready }: Pick<Access, 'read' | 'ready'>): Promise<string[]> {
  const [origin] = read(platformConfigProvider).apiOrigins
  const { session, subscription } = read(platformAccountProvider)
  if (session) {
    const names = [digestOf(session), ...(subscription?.email ? [subscription.email] : [])]
    return names.map((name) => `${origin}|${name}`)
  }
  try {
    return [`${origin}|guest|${(await ready(platformInstallationProvider)).installationId}`]
  } catch (failure) {
    logFailure('Reading the installation failed', failure)
    return [`${origin}|guest`]
  }
}

const digestOf = (text: string) => toSha256(text).slice(0, 16)

const versionOf = ({ id, updatedAt }: PlatformNotificationItem) => `${id}.${updatedAt}`

/** The value to store when a notice pops up now; null if its frequency is unlimited. */
function showingOf(item: PlatformNotificationItem): true | string | null {
  if (isRequired(item)) return true
  if (item.popup?.frequency === 'daily') return show(new Date(serviceNow()))
  return item.popup?.frequency === 'everyTrigger' ? null : true
}
