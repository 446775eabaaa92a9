/**
 * Stores icon bytes in a Map whose insertion order doubles as the order of use: reading or writing
 * an entry moves it to the end, and eviction starts at the front.
 */
export type Bytes = Uint8Array<ArrayBuffer>

/** An LRU cache of icon bytes by their source. Null marks a source without a valid icon. */
export class IconBytesCache {
  readonly #entries = new Map<string, Bytes | null>()
  readonly #maxBytes: number
  #size = 0

  constructor(maxBytes = 16 * 1024 * 1024) {
    this.#maxBytes = maxBytes
  }

  has(source: string): boolean {
    return this.#entries.has(source)
  }

  get(source: string): Bytes | null {
    const bytes = this.#entries.get(source)
    // A stored null is moved to the end as well; `undefined` alone means that the source is
    // absent.
    if (bytes !== undefined) this.set(source, bytes)
    return bytes ?? null
  }

  set(source: string, bytes: Bytes | null): void {
    this.remove(source)
    const size = bytes?.length ?? 0
    // The former entry is already removed here, so oversized bytes leave the source absent.
    if (size > this.#maxBytes) return
    this.#entries.set(source, bytes)
    this.#size += size
    for (const oldest of this.#entries.keys()) {
      if (this.#size <= this.#maxBytes) break
      this.remove(oldest)
    }
  }

  remove(source: string): void {
    this.#size -= this.#entries.get(source)?.length ?? 0
    this.#entries.delete(source)
  }
}
