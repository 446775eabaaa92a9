import { Notifier } from '../state/container/notifier.ts'
import { reportFailure } from '../texts/report-failure.ts'

export interface PagedState<T> {
  /** The items of all pages loaded so far. */
  readonly items: readonly T[]
  readonly hasMore: boolean
  readonly loading: boolean
  /** Why the last request for a page failed. */
  readonly error: string | null
}

/** A long list that is loaded page by page. The first page is loaded automatically. */
export abstract class Paged<T> extends Notifier<PagedState<T>> {
  readonly #life = new AbortController()
  readonly #keys = new Set<unknown>()
  #pages = 0
  /** The number of items received, duplicates included. Compared with the total to find the last page. */
  #received = 0

  /** Loads a page, counted from 1. `total` is the number of items on all pages. */
  protected abstract fetch(
    page: number,
    signal: AbortSignal,
  ): Promise<{ readonly items: readonly T[]; readonly total: number }>

  /** Identifies an item, so that one which new items have pushed onto the next page isn't shown twice. */
  keyOf(item: T): unknown {
    return item
  }

  protected override build(): PagedState<T> {
    this.onDispose(() => this.#life.abort())
    queueMicrotask(() => void this.#next())
    return { items: [], hasMore: true, loading: true, error: null }
  }

  /** Compares by identity only, since the list may have thousands of items. */
  protected override differs(previous: PagedState<T>, next: PagedState<T>): boolean {
    return previous !== next
  }

  /** Loads the next page, but not after a failure, which only `retry` repeats. */
  async loadMore(): Promise<void> {
    if (this.state.error === null) await this.retry()
  }

  async retry(): Promise<void> {
    if (this.state.loading || !this.state.hasMore) return
    this.change({ loading: true, error: null })
    await this.#next()
  }

  async #next(): Promise<void> {
    if (!this.mounted) return
    try {
      const { items, total } = await this.fetch(this.#pages + 1, this.#life.signal)
      const unseen = items.filter((item) => this.#keys.size < this.#keys.add(this.keyOf(item)).size)
      this.#pages += 1
      this.#received += items.length
      const hasMore = items.length > 0 && this.#received < total
      this.state = { items: [...this.state.items, ...unseen], hasMore, loading: false, error: null }
    } catch (failure) {
      if (!this.mounted) return
      this.change({ loading: false, error: reportFailure('Loading a page of a list', failure) })
    }
  }
}
