/** Generates ids that increase with time: 41 bits of milliseconds, 10 of the worker, 12 of a sequence number. */
export class Snowflake {
  #time = -1
  #sequence = 0

  /** A new id with each call, greater than all before, even after the clock was set back. */
  get id(): bigint {
    const now = new Date().getTime()
    this.#sequence = now > this.#time ? 0 : (this.#sequence + 1) % 4096
    if (this.#sequence === 0) this.#time = Math.max(now, this.#time + 1)
    return (BigInt(this.#time - epoch) << 22n) | (worker << 12n) | BigInt(this.#sequence)
  }
}

const epoch = Date.UTC(2024, 0, 1)
const worker = 1n

export const snowflake = new Snowflake()
