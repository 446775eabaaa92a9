import { Notifier } from '../state/container/notifier.ts'
import { reportFailure } from '../texts/report-failure.ts'

export interface PagedState<T> {
  /** Of all pages so far, in their order. */
  readonly items: readonly T[]
  readonly hasMore: boolean
  readonly loading: boolean
  /** Why the last page did not come. */
  readonly error: string | null
}

/** A long list that comes page by page, one at a time. It asks for the first by itself. */
export abstract class Paged<T> extends Notifier<PagedState<T>> {
  readonly #life = new AbortController()
  readonly #keys = new Set<unknown>()
  #pages = 0
  /** With those that came twice, as the total counts the newer records that have pushed them on. */
  #received = 0

  /** The first page has the number 1. The total is that of all pages. */
  protected abstract fetch(
    page: number,
    signal: AbortSignal,
  ): Promise<{ readonly items: readonly T[]; readonly total: number }>

  /** By it, a record that has slid onto the next page is shown only once. */
  keyOf(item: T): unknown {
    return item
  }

  protected override build(): PagedState<T> {
    this.onDispose(() => this.#life.abort())
    queueMicrotask(() => void this.#next())
    return { items: [], hasMore: true, loading: true, error: null }
  }

  /** Thousands of records are not compared for every page. */
  protected override differs(previous: PagedState<T>, next: PagedState<T>): boolean {
    return previous !== next
  }

  /** Does nothing after a failure: only the person asks again. */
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
