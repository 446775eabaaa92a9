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

/** A line with all texts that its row shows. */
export interface SimpleLine {
  /** The name of the line's proxy in the core. */
  readonly name: string
  /** The line's entry in the service's catalogue. */
  readonly listed: PlatformLine | undefined
  readonly countryCode: string | null
  readonly label: string
  readonly route: LineRoute
  /** The rest of the line's technical name. */
  readonly detail: string | null
  /** Whether the line requires another plan. */
  readonly isLocked: boolean
  /** The texts that a search compares. */
  readonly searchFields: readonly (string | null)[]
}

/** The group with the lines of the person's plan; null while there is none. */
const planGroupProvider = derive(({ watch }) => {
  const profileId = watch(platformProfileIdProvider)
  const isTheirs = profileId !== null && profileId === watch(currentProfileIdProvider)
  return isTheirs && isActive(watch(simpleAccountProvider))
    ? watch(simpleCurrentGroupProvider)
    : null
})

/** The properties of a group that don't change with its selected line. */
export type LineGroup = Pick<Group, 'name' | 'type' | 'testUrl'>

export const lineGroupProvider = derive(({ watch }): LineGroup | null => {
  const group = watch(planGroupProvider)
  return group && { name: group.name, type: group.type, testUrl: group.testUrl }
})

/** The lines that the person can select, and those that require another plan. */
export const simpleLinesProvider = derive(({ watch }) => {
  const groups = watch(groupsProvider)
  const catalog = watch(listedLinesProvider)
  const members = watch(planGroupProvider)?.all ?? []
  const usable = members.filter((member) => platformProxyUsable(member, groups))
  const proxies = usable.filter(({ type }) => !getGroupType(type))
  const names = new Set(proxies.map(({ name }) => name))
  return {
    /** The name of the group's member that uses the fastest line automatically. */
    automatic: usable.find(({ type }) => /^url-?test$/i.test(type))?.name ?? null,
    available: disambiguate(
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

/** If lines with the same label would look the same, labels them with their full titles, except for display names. */
function disambiguate(lines: readonly SimpleLine[]): SimpleLine[] {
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
