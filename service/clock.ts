/** The time of the service, in seconds since the epoch. */
export class Clock {
  #ahead = 0

  now(): number {
    return Math.floor(new Date().getTime() / 1000) + this.#ahead
  }

  /** For tests. Whatever becomes due happens before the next answer (see `Offer.catchUp`). */
  advance(seconds: number): void {
    this.#ahead += seconds
  }
}

export const minute = 60
export const hour = 60 * minute
export const day = 24 * hour
