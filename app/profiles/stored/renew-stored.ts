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
 * Gives a record with what slow work finds out for it, ready to be stored. What the person changes in it meanwhile
 * stays; when they delete it or give it another address, it is not to be stored. Also gives it as it is stored by then.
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
