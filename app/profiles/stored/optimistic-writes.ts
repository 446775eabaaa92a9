import { withStack } from '../../common/log/compact-error.ts'
import { logFailure } from '../../common/log/log.ts'
import type { Query } from '../../database/sql.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import type { Access } from '../../state/container/scope.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'

/** A list that mirrors rows of the database. */
export interface Mirror<T> {
  query(): Query<T>
  get(): readonly T[]
  set(list: readonly T[]): void
}

/**
 * Shows each change of a list at once, and writes it to the database afterwards. Until all writes have ended, the list
 * is newer than the rows, so their changes are ignored. Then the rows are read again if needed.
 */
export class OptimisticWrites<T> {
  readonly #read: Access['read']
  readonly #mirror: Mirror<T>
  #pending = 0
  /** Whether the list may lack a change of the rows. */
  #missed = false

  constructor(read: Access['read'], mirror: Mirror<T>) {
    this.#read = read
    this.#mirror = mirror
  }

  /** Updates the list whenever the rows change, until the returned function is called. */
  follow(fail: (error: unknown) => void): () => void {
    return this.#read(databaseProvider).watch(this.#mirror.query())(
      (rows) => this.#take(rows),
      fail,
    )
  }

  #take(rows: readonly T[]): void {
    if (this.#pending === 0) this.#mirror.set(rows)
    else this.#missed = true
  }

  /** Shows the next list at once and writes it. A failure is undone and reported to the person. */
  async write(next: readonly T[], write: () => Promise<unknown>): Promise<void> {
    try {
      await this.tryToWrite(next, write)
    } catch (error) {
      logFailure('Optimistic database write failed', withStack(error))
      const { databaseWriteFailedTip } = currentAppLocalizations.value
      this.#read(dialogsProvider).showBanner(databaseWriteFailedTip, { level: 'error' })
    }
  }

  /** Like `write`, but throws when the write fails. */
  tryToWrite(next: readonly T[], write: () => Promise<unknown>): Promise<void> {
    return this.track(async (show) => {
      show(next)
      await write()
    })
  }

  /** Runs a write that calls `show` itself. The shown list is undone when the write fails. */
  async track(write: (show: (next: readonly T[]) => void) => Promise<unknown>): Promise<void> {
    let change: { previous: readonly T[]; next: readonly T[] } | undefined
    this.#pending++
    try {
      await write((next) => {
        change = { previous: this.#mirror.get(), next }
        this.#mirror.set(next)
      })
    } catch (error) {
      if (change && this.#mirror.get() === change.next) this.#mirror.set(change.previous)
      // Can't be undone here, as a later list may include the failed change.
      else this.#missed = true
      throw error
    } finally {
      this.#pending--
      if (this.#pending === 0 && this.#missed) void this.#readBack()
    }
  }

  async #readBack(): Promise<void> {
    this.#missed = false
    try {
      this.#take(await this.#read(databaseProvider).get(this.#mirror.query()))
    } catch (error) {
      logFailure('Database read-back failed', withStack(error))
    }
  }
}
