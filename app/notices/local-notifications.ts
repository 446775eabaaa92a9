import { Followers } from '../../kit/common/followers.ts'
import { logFailure } from '../common/log/log.ts'
import type { Stream } from '../state/container/async-notifier.ts'

/** The content of a system notification. */
export interface LocalNotification {
  readonly id: string
  readonly title: string
  readonly summary: string
  readonly contentText: string
}

/** System notifications, which the browser shows while the app is hidden. */
export class LocalNotificationService {
  /** The id of the notification that has launched the app. Always null: browsers remove them when the page closes. */
  readonly initialPayload: string | null = null
  readonly #listeners = new Followers<string>()

  /** Shows a notification in place of an earlier one with the same id. Does nothing without the permission. */
  show({ id, title, summary, contentText }: LocalNotification): void {
    if (globalThis.Notification?.permission !== 'granted') return
    try {
      const notification = new Notification(title, { body: summary || contentText, tag: id })
      notification.addEventListener('click', () => {
        window.focus()
        this.#listeners.tell(id)
      })
    } catch (error) {
      logFailure('A notification was not posted', error)
    }
  }

  /** The ids of notifications as they are tapped. */
  readonly taps: Stream<string> = (tell) => this.#listeners.add(tell)

  /** Asks for the permission, unless the person has answered or dismissed that question since the start. */
  renewPermission(): void {
    if (globalThis.Notification?.permission !== 'default') return
    if (sessionStorage.getItem(askedKey) === null) void this.requestPermission()
  }

  /** Returns whether the app may show notifications. */
  async requestPermission(): Promise<boolean> {
    sessionStorage.setItem(askedKey, 'true')
    return (await globalThis.Notification?.requestPermission()) === 'granted'
  }
}

/** What is stored under it outlasts a reload of the page, but no start, which has an address of its own. */
const askedKey = 'askedForNotifications'

export const localNotificationService = new LocalNotificationService()
