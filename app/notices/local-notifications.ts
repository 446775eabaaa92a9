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
  #hasAsked = false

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

  /** Asks for the permission, unless this page has asked before. */
  renewPermission(): void {
    if (!this.#hasAsked && globalThis.Notification?.permission === 'default')
      void this.requestPermission()
  }

  /** Returns whether the app may show notifications. */
  async requestPermission(): Promise<boolean> {
    this.#hasAsked = true
    return (await globalThis.Notification?.requestPermission()) === 'granted'
  }
}

export const localNotificationService = new LocalNotificationService()
