export type Bytes = Uint8Array<ArrayBuffer>

/** Keeps bytes by their source, and forgets those that were used longest ago when it is full. Null stands for none. */
export class IconBytesCache {
  readonly #entries = new Map<string, Bytes | null>()
  readonly #limit: number
  #size = 0

  constructor(limit = 16 * 1024 * 1024) {
    this.#limit = limit
  }

  has(source: string): boolean {
    return this.#entries.has(source)
  }

  get(source: string): Bytes | null {
    const bytes = this.#entries.get(source)
    if (bytes !== undefined) this.set(source, bytes)
    return bytes ?? null
  }

  set(source: string, bytes: Bytes | null): void {
    this.remove(source)
    const size = bytes?.length ?? 0
    if (size > this.#limit) return
    this.#entries.set(source, bytes)
    this.#size += size
    for (const oldest of this.#entries.keys()) {
      if (this.#size <= this.#limit) break
      this.remove(oldest)
    }
  }

  remove(source: string): void {
    this.#size -= this.#entries.get(source)?.length ?? 0
    this.#entries.delete(source)
  }
}
