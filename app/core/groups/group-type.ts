import { Kind, oneOf, string, UnreadableError, type ValueOf } from '../../common/records/kind.ts'

/** How a group selects its member. These are the names in the core's reports; its configuration has others. */
export const GroupType = oneOf({
  Selector: 'select',
  URLTest: 'url-test',
  Fallback: 'fallback',
  LoadBalance: 'load-balance',
  Relay: 'relay',
})
export type GroupType = ValueOf<typeof GroupType>

/** Reads a `GroupType` from its name in reports or configurations, ignoring case. */
export const AnyGroupType = new Kind<GroupType>((json) => {
  const text = string.fromJson(json).toLowerCase()
  const type = GroupType.names.find((name) =>
    [name.toLowerCase(), GroupType.toJson(name)].includes(text),
  )
  if (!type) throw new UnreadableError('the type of a proxy group')
  return type
}, GroupType.toJson)

/** The `GroupType` for a proxy's type; undefined when the proxy is no group. */
export const getGroupType = (type: string): GroupType | undefined =>
  GroupType.names.find((name) => name === type)

/** Whether the core chooses the selected member itself. */
export const isComputedSelected = (type: GroupType): boolean =>
  type === 'URLTest' || type === 'Fallback'
