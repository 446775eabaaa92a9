import { boolean, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { AnyGroupType, isComputedSelected } from './group-type.ts'
import { Proxy } from './proxy.ts'

/** A proxy group as the core lists it. */
export const Group = record({
  type: AnyGroupType,
  all: listOf(Proxy).or([]),
  /** The member that the core has selected. */
  now: string.orNull,
  hidden: boolean.orNull,
  testUrl: string.orNull,
  icon: string.or(''),
  name: string,
})
export interface Group extends ValueOf<typeof Group> {}

/** The member to show as selected, given the one that was saved. */
export function getCurrentSelectedName(group: Group, saved: string): string {
  if (isComputedSelected(group.type)) return group.now || saved
  const isMember = group.all.length === 0 || group.all.some(({ name }) => name === saved)
  return saved && isMember ? saved : (group.now ?? '')
}

/** Finds a group by its name; of two with the same name, the later one. */
export function getGroup(groups: readonly Group[], name: string): Group | undefined {
  let index = indexes.get(groups)
  if (!index) {
    index = new Map(groups.map((group) => [group.name, group]))
    indexes.set(groups, index)
  }
  return index.get(name)
}

/** An index by name for each list of groups, made at its first use. */
const indexes = new WeakMap<readonly Group[], ReadonlyMap<string, Group>>()
