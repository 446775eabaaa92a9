import { sameContent } from '../../common/records/same-content.ts'
import type { Query } from '../../database/sql.ts'
import type { Table } from '../../database/table.ts'
import { type Async, AsyncNotifier, type Stream } from '../../state/container/async-notifier.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { OptimisticWrites } from './optimistic-writes.ts'

/** A list that follows rows of the database. */
export abstract class StoredList<T> extends AsyncNotifier<readonly T[]> {
  protected abstract readonly query: Query<T>

  protected override load(): Stream<readonly T[]> {
    return this.read(databaseProvider).watch(this.query)
  }

  /** Listeners are notified of a failure only if there is no list yet. */
  protected override differs(previous: Async<readonly T[]>, next: Async<readonly T[]>): boolean {
    if (!previous.value && !next.value) return previous.status !== next.status
    return !sameContent(previous.value, next.value)
  }
}

/** A `StoredList` whose records can be changed. */
export abstract class EditableList<T extends { readonly id: bigint }> extends StoredList<T> {
  protected abstract readonly table: Table<T>
  readonly #writes = new OptimisticWrites<T>(this.read, {
    query: () => this.query,
    get: () => this.value ?? [],
    set: (list) => {
      this.value = list
    },
  })

  protected override load(): Stream<readonly T[]> {
    return (_tell, fail) => this.#writes.follow(fail)
  }

  /** Adds or replaces a record. It shows at once, and is then stored. */
  put(record: T): void {
    const list = this.value ?? []
    const index = list.findIndex(({ id }) => id === record.id)
    const next = index < 0 ? [...list, record] : list.with(index, record)
    void this.#writes.write(next, () => this.store(record))
  }

  protected store(record: T): Promise<void> {
    return this.table.put(this.read(databaseProvider), [record])
  }
}
