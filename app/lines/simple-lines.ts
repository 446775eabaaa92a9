import type { Group } from '../core/group.ts'
import { getGroupType } from '../core/group-type.ts'
import { type Proxy, searchFields } from '../core/proxy.ts'
import { accountProfileIdProvider } from '../profiles/account-answers.ts'
import { derive } from '../state/provide.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { type CatalogLine, lineCatalogProvider, linePlanProvider } from './account-answers.ts'
import { groupsProvider, simpleCurrentGroupProvider } from './groups.ts'
import {
  type LineRoute,
  lineCountryCode,
  simpleLineLabel,
  simpleLineName,
  simpleLineRoute,
  simpleLineTitle,
} from './line-name.ts'

import { platformProxyUsable } from './platform-proxy-usable.ts'

/** A line as people see it. */
export interface SimpleLine {
  /** In the core. */
  readonly name: string
  /** What the service tells of it, if anything. */
  readonly listed: CatalogLine | undefined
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
  const profileId = watch(accountProfileIdProvider)
  const isTheirs = profileId !== null && profileId === watch(currentProfileIdProvider)
  return isTheirs && watch(linePlanProvider).isActive ? watch(simpleCurrentGroupProvider) : null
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
  const { lines: catalog } = watch(lineCatalogProvider)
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

function describe(name: string, listed?: CatalogLine, proxy?: Proxy): SimpleLine {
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
