/** Gives ids that rise with time: 41 bits of milliseconds, 10 of the worker, 12 to count within a millisecond. */
export class Snowflake {
  #lastTime = -1
  #sequence = 0

  /** Another id at each call; no two are equal, and each is greater than those before. */
  get id(): bigint {
    let now = Date.now()
    if (now < this.#lastTime) {
      throw new RangeError(
        `Clock moved backwards. Refusing to generate id for ${this.#lastTime - now} milliseconds`,
      )
    }
    this.#sequence = now === this.#lastTime ? (this.#sequence + 1) % 4096 : 0
    if (now === this.#lastTime && this.#sequence === 0)
      while (now === this.#lastTime) now = Date.now()
    this.#lastTime = now
    return (BigInt(now - epoch) << 22n) | (worker << 12n) | BigInt(this.#sequence)
  }
}

const epoch = Date.UTC(2024, 0, 1)
const worker = 1n

export const snowflake = new Snowflake()
