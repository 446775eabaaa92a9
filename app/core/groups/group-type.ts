import { Kind, oneOf, string, UnreadableError, type ValueOf } from '../../common/records/kind.ts'

/** How a group comes to its selected member. The core's reports name the types as here, its configuration otherwise. */
export const GroupType = oneOf({
  Selector: 'select',
  URLTest: 'url-test',
  Fallback: 'fallback',
  LoadBalance: 'load-balance',
  Relay: 'relay',
})
export type GroupType = ValueOf<typeof GroupType>

/** The same, read from either name in any case. */
export const AnyGroupType = new Kind<GroupType>((json) => {
  const text = string.fromJson(json).toLowerCase()
  const type = GroupType.names.find((name) =>
    [name.toLowerCase(), GroupType.toJson(name)].includes(text),
  )
  if (!type) throw new UnreadableError('the type of a proxy group')
  return type
}, GroupType.toJson)

/** The type of a group among the core's proxies; nothing for the type of any other proxy. */
export const getGroupType = (type: string): GroupType | undefined =>
  GroupType.names.find((name) => name === type)

/** Whether the core chooses the selected member itself. */
export const isComputedSelected = (type: GroupType): boolean =>
  type === 'URLTest' || type === 'Fallback'
