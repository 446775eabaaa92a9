import { Group } from '../group.ts'

/** A group of type "Selector" with these lines as members. */
export const groupOf = (
  name: string,
  members: readonly string[],
  changes: Partial<Group> = {},
): Group => ({
  ...Group.defaults,
  name,
  type: 'Selector',
  all: members.map((name) => ({ name, type: 'Vless', now: null, providerName: null })),
  ...changes,
})
