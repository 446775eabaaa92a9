import type { PlatformNotificationTrigger } from '../item.ts'

/** Lets one check for a pop-up run at a time. Of the triggers that come meanwhile, the last one waits. */
export class PlatformNotificationCheckQueue {
  #running: PlatformNotificationTrigger | null = null
  #pending: PlatformNotificationTrigger | null = null

  get busy(): boolean {
    return this.#running !== null
  }

  /** Gives the trigger back if it is to be checked now. */
  request(trigger: PlatformNotificationTrigger): PlatformNotificationTrigger | null {
    if (!this.busy) return (this.#running = trigger)
    // The launch takes up an earlier session, which is no sign-in.
    if (trigger !== 'login' || this.#running !== 'launch') this.#pending = trigger
    return null
  }

  /** Ends the running check, and gives the trigger that has waited. */
  complete(): PlatformNotificationTrigger | null {
    const pending = this.#pending
    this.#running = this.#pending = null
    return pending
  }
}
