import type { PlatformNotificationTrigger } from '../item.ts'

/** Runs one check for pop-ups at a time. Of the triggers during a check, only the last one is queued. */
export class PlatformNotificationCheckQueue {
  #running: PlatformNotificationTrigger | null = null
  #pending: PlatformNotificationTrigger | null = null

  get busy(): boolean {
    return this.#running !== null
  }

  /** Returns the trigger if it can be checked now; otherwise null. */
  request(trigger: PlatformNotificationTrigger): PlatformNotificationTrigger | null {
    if (!this.busy) return (this.#running = trigger)
    // During the launch, the session of an earlier start is restored, which is no sign-in.
    if (trigger !== 'login' || this.#running !== 'launch') this.#pending = trigger
    return null
  }

  /** Ends the running check, and returns the queued trigger. */
  complete(): PlatformNotificationTrigger | null {
    const pending = this.#pending
    this.#running = this.#pending = null
    return pending
  }
}
