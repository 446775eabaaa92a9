import { accountEmailProvider, sessionProvider } from '../account/session/signed-in.ts'
import { logFailure } from '../common/log/log.ts'
import { SharedTask } from '../common/tasks/shared-task.ts'
import type { PlatformApi } from '../platform/api.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { appVisibleProvider } from '../state/global-state.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { appSettingProvider } from '../state/settings.ts'
import { reportFailure } from '../texts/report-failure.ts'
import type { PlatformNotificationItem, PlatformNotificationTrigger } from './item.ts'
import { LocalMarks } from './local-marks.ts'
import { localNotificationService } from './local-notifications.ts'
import { notifyNewItems } from './notify-new-items.ts'
import {
  acknowledgeNotification,
  markAllNotificationsRead,
  markNotificationsRead,
  notifications,
} from './operations.ts'
import { duePopup } from './popups/due.ts'

export interface PlatformNotificationState {
  /** The notices in the order of the API. */
  readonly items: readonly PlatformNotificationItem[]
  readonly unreadCount: number
  readonly loading: boolean
  /** Why the last fetch has failed. */
  readonly error: string | null
}

/** The notices for the current account or guest. The list is cleared when the session changes. */
export class PlatformNotifications extends Notifier<PlatformNotificationState> {
  #session: string | null = null
  readonly #fetch = new SharedTask<void>()
  /** The marks made since the last fetch has started, which its answer may not include. */
  #marksMeanwhile: Mark[] = []

  protected override build(previous?: PlatformNotificationState): PlatformNotificationState {
    this.#session = this.watch(sessionProvider)
    this.listen(appVisibleProvider, (isVisible) => void (isVisible && this.refresh()))
    this.listen(accountEmailProvider, () => {
      this.#fetch.drop()
      void this.refresh()
    })
    this.onDispose(() => this.#fetch.drop())
    if (previous && this.#session === null) queueMicrotask(() => void this.refresh())
    return { items: [], unreadCount: 0, loading: false, error: null }
  }

  /** Fetches the notices. Concurrent callers share one request. A hidden app asks only if it notifies. */
  async refresh(): Promise<void> {
    if (!this.mounted) return
    const isWanted = this.read(appVisibleProvider) || this.#notifies
    if (isWanted) void this.#fetch.run((signal) => this.#ask(signal))
    // A dropped fetch may have been replaced by another.
    while (this.#fetch.running) await this.#fetch.running
  }

  async markRead(id: string): Promise<void> {
    if (this.state.items.find((item) => item.id === id)?.read !== false) return
    await this.#mark({ ids: [id] }, (api, session) => markNotificationsRead(api, session, [id]))
  }

  async markAllRead(): Promise<void> {
    const ids = this.state.items.map(({ id }) => id)
    await this.#mark({ ids, isAll: true }, markAllNotificationsRead)
  }

  /** Acknowledges a required notice. Returns whether that was stored. */
  async acknowledge(item: PlatformNotificationItem): Promise<boolean> {
    const isNoted = await this.#mark({ ids: [item.id], acknowledges: true }, (api, session) =>
      acknowledgeNotification(api, session, item.id),
    )
    if (isNoted) await this.markPopupShown(item)
    return isNoted
  }

  async markPopupShown(item: PlatformNotificationItem): Promise<void> {
    if (this.mounted) await (await this.#localMarks()).markShown(item)
  }

  /** Refreshes the feed if possible, and returns the notice to pop up for the trigger. */
  async nextPopup(trigger: PlatformNotificationTrigger): Promise<PlatformNotificationItem | null> {
    await this.refresh()
    if (!this.mounted) return null
    const item = await duePopup(this.state.items, trigger, await this.#localMarks())
    return this.mounted ? item : null
  }

  requestSystemPermission(): Promise<boolean> {
    return localNotificationService.requestPermission()
  }

  async #ask(signal: AbortSignal): Promise<void> {
    this.#marksMeanwhile = []
    this.change({ loading: true, error: null })
    try {
      const local = await this.#localMarks()
      signal.throwIfAborted()
      const { version } = this.read(packageInfoProvider)
      const feed = await notifications(
        this.read(platformApiProvider),
        this.#session,
        version,
        signal,
      )
      const items = this.#session
        ? feed.items
        : await Promise.all(feed.items.map((item) => local.withGuestMarks(item)))
      signal.throwIfAborted()
      const unreadCount = this.#session ? feed.unreadCount : countUnread(items)
      const fetched = { items, unreadCount, loading: false, error: null }
      this.state = this.#marksMeanwhile.reduce(withMark, fetched)
      const posts = this.#notifies && !this.read(appVisibleProvider)
      await notifyNewItems(posts ? this.state.items : [], local, feed.serverTime)
    } catch (failure) {
      if (signal.aborted) return
      const error = reportFailure('Fetching the notices', failure)
      this.change({ loading: false, error })
    }
  }

  /** Stores a mark, at the service or for guests on this machine, and then shows it. Returns whether it was stored. */
  async #mark(
    mark: Mark,
    send: (api: PlatformApi, session: string) => Promise<void>,
  ): Promise<boolean> {
    if (!this.mounted) return false
    try {
      if (this.#session) {
        await send(this.read(platformApiProvider), this.#session)
      } else {
        const local = await this.#localMarks()
        if (mark.acknowledges) await local.markAsGuest('ack', mark.ids)
        await local.markAsGuest('read', mark.ids)
      }
    } catch (failure) {
      logFailure('Marking a notice failed', failure)
      return false
    }
    this.#marksMeanwhile.push(mark)
    this.state = withMark(this.state, mark)
    return true
  }

  /** Whether the system is to notify the person of what arrives while the app is hidden. */
  get #notifies(): boolean {
    return this.read(appSettingProvider).showSystemNotifications
  }

  #localMarks(): Promise<LocalMarks> {
    return LocalMarks.ofReader({ read: this.read, ready: this.ready })
  }
}

export const platformNotificationsProvider = provide(PlatformNotifications)

/** Marks notices as read. */
interface Mark {
  readonly ids: readonly string[]
  /** Whether the mark includes notices that the feed counts but doesn't contain. */
  readonly isAll?: boolean
  readonly acknowledges?: boolean
}

function withMark(
  state: PlatformNotificationState,
  { ids, isAll, acknowledges = false }: Mark,
): PlatformNotificationState {
  const items = state.items.map((item) =>
    ids.includes(item.id)
      ? { ...item, read: true, acknowledged: item.acknowledged || acknowledges }
      : item,
  )
  const newlyRead = countUnread(state.items) - countUnread(items)
  const unreadCount = isAll ? countUnread(items) : Math.max(state.unreadCount - newlyRead, 0)
  return { ...state, items, unreadCount }
}

const countUnread = (items: readonly PlatformNotificationItem[]) =>
  items.filter(({ read }) => !read).length
