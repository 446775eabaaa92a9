import { sameContent } from '../../common/records/same-content.ts'
import type { Async } from '../../state/container/async-notifier.ts'
import type { Provider } from '../../state/container/provider.ts'
import type { Access } from '../../state/container/scope.ts'

/** A stored record that is downloaded from a URL. */
interface Renewable {
  readonly id: bigint
  readonly url: string | null
}

/**
 * Adds the result of slow work, such as a download, to a record, and keeps what the person has changed meanwhile.
 * `stored` is the record as it is in the list now. `renewed` is the one to store; undefined if the record was deleted
 * or has another URL.
 */
export async function renewStored<T extends Renewable>(
  record: T,
  list: Provider<Async<readonly T[]>>,
  work: () => Promise<Partial<T>>,
  ready: Access['ready'],
): Promise<{ renewed: T | undefined; stored: T | undefined }> {
  const find = async () => (await ready(list)).find(({ id }) => id === record.id)
  const before = await find()
  const found = await work()
  const stored = await find()
  if (!before) return { renewed: { ...record, ...found }, stored }
  if (stored?.url !== before.url) return { renewed: undefined, stored }
  return { renewed: { ...mergeChanges(before, record, stored), ...found }, stored }
}

/** Applies the changes between `before` and `changed` to the stored record. */
function mergeChanges<T extends object>(before: T, changed: T, stored: T): T {
  const isChange = ([name, value]: [string, unknown]) =>
    !sameContent(value, before[name as keyof T])
  return { ...stored, ...Object.fromEntries(Object.entries(changed).filter(isChange)) }
}
