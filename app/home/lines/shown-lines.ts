import { platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import { listedLinesProvider } from '../../account/plan/lines.ts'
import { isActive, simpleAccountProvider } from '../../account/plan/presentation.ts'
import type { Group } from '../../core/groups/group.ts'
import { getGroupType } from '../../core/groups/group-type.ts'
import { type Proxy, searchFields } from '../../core/groups/proxy.ts'
import { groupsProvider, simpleCurrentGroupProvider } from '../../lines/groups.ts'
import { platformProxyUsable } from '../../lines/proxy-usable.ts'
import type { PlatformLine } from '../../platform/operations/line-catalog.ts'
import { derive } from '../../state/container/provide.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import {
  type LineRoute,
  lineCountryCode,
  simpleLineLabel,
  simpleLineName,
  simpleLineRoute,
  simpleLineTitle,
} from './line-name.ts'

/** A line as people see it. */
export interface SimpleLine {
  /** In the core. */
  readonly name: string
  /** What the service tells of it, if anything. */
  readonly listed: PlatformLine | undefined
  readonly countryCode: string | null
  readonly label: string
  readonly route: LineRoute
  /** What else its name says. */
  readonly detail: string | null
  /** Whether the person needs another plan for it. */
  readonly isLocked: boolean
  /** What a search finds it by. */
  readonly searchFields: readonly (string | null)[]
}

/** The group in which the person chooses among the lines of their plan; null while there is none. */
const planGroupProvider = derive(({ watch }) => {
  const profileId = watch(platformProfileIdProvider)
  const isTheirs = profileId !== null && profileId === watch(currentProfileIdProvider)
  return isTheirs && isActive(watch(simpleAccountProvider))
    ? watch(simpleCurrentGroupProvider)
    : null
})

/** What stays the same of that group when the person makes another choice. */
export type LineGroup = Pick<Group, 'name' | 'type' | 'testUrl'>

export const lineGroupProvider = derive(({ watch }): LineGroup | null => {
  const group = watch(planGroupProvider)
  return group && { name: group.name, type: group.type, testUrl: group.testUrl }
})

/** All lines that the person can choose, and those that another plan would give them. */
export const simpleLinesProvider = derive(({ watch }) => {
  const groups = watch(groupsProvider)
  const catalog = watch(listedLinesProvider)
  const members = watch(planGroupProvider)?.all ?? []
  const usable = members.filter((member) => platformProxyUsable(member, groups))
  const proxies = usable.filter(({ type }) => !getGroupType(type))
  const names = new Set(proxies.map(({ name }) => name))
  return {
    /** The name of the member that takes the quickest line by itself. */
    automatic: usable.find(({ type }) => /^url-?test$/i.test(type))?.name ?? null,
    available: tellApart(
      proxies.map((proxy) => describe(proxy.name, catalog.get(proxy.name), proxy)),
    ),
    locked: [...catalog.values()]
      .filter(({ name, unlock }) => unlock && !names.has(name))
      .map((line) => describe(line.name, line)),
  }
})

function describe(name: string, listed?: PlatformLine, proxy?: Proxy): SimpleLine {
  const label = simpleLineLabel(name, listed)
  const route = simpleLineRoute(name, listed)
  return {
    name,
    listed,
    countryCode: lineCountryCode(name, listed),
    label,
    route,
    detail: route.kind === null ? simpleLineName(name).detail : null,
    isLocked: !proxy,
    searchFields: [name, label, listed?.countryName ?? null, ...(proxy ? searchFields(proxy) : [])],
  }
}

/** Where two lines would look the same, all of that label get the whole of their titles, unless the service named them. */
function tellApart(lines: readonly SimpleLine[]): SimpleLine[] {
  const looks = ({ route, detail }: SimpleLine) => `${route.relayLabel}\n${detail}`
  const byLabel = [...Map.groupBy(lines, ({ label }) => label)]
  const shared = new Set(
    byLabel
      .filter(([, alike]) => new Set(alike.map(looks)).size < alike.length)
      .map(([label]) => label),
  )
  return lines.map((line) =>
    line.listed?.displayName || !shared.has(line.label)
      ? line
      : { ...line, label: simpleLineTitle(line.name), detail: null },
  )
}
