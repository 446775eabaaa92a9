import { Followers } from '../../kit/common/followers.ts'
import { logFailure } from '../common/log/log.ts'
import type { Stream } from '../state/container/async-notifier.ts'

/** What a notification says. */
export interface LocalNotification {
  readonly id: string
  readonly title: string
  readonly summary: string
  readonly contentText: string
}

/** Notifications of the system, for when the app is not on the screen. The browser posts them. */
export class LocalNotificationService {
  /** What was tapped to launch the app. There is none: with its page, a browser takes away the notifications too. */
  readonly initialPayload: string | null = null
  readonly #listeners = new Followers<string>()

  /** Replaces an earlier one with the same id. Does nothing without the permission. */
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

  /** The id of each one that is tapped. */
  readonly taps: Stream<string> = (tell) => this.#listeners.add(tell)

  /** Gives whether the app may post them. */
  async requestPermission(): Promise<boolean> {
    return (await globalThis.Notification?.requestPermission()) === 'granted'
  }
}

export const localNotificationService = new LocalNotificationService()
