/*
 * Defines the dashboard's cards, where they are available and how a stored dashboard is read.
 * Reading maps each stored name to a present card, then decides whether the result stands, gets
 * 'currentOutbound' in front or gives way to the default.
 */
import type { Json } from '../common/records/json.ts'
import { anyJson, Kind, listOf, oneOf, type ValueOf } from '../common/records/kind.ts'
import { sameContent } from '../common/records/same-content.ts'

/** A card of the dashboard. */
export const DashboardWidget = oneOf([
  'currentOutbound',
  'networkSpeed',
  'outboundMode',
  'vpnButton',
  'networkTakeover',
  'serviceStatus',
  'profiles',
  'proxyGroups',
  'connectionStats',
  'intranetIp',
  'memoryInfo',
])
export type DashboardWidget = ValueOf<typeof DashboardWidget>

export type SupportPlatform = 'Windows' | 'MacOS' | 'Linux' | 'Android' | 'IOS'

/** The platform for settings and for the service. It is the same on every machine. */
export const currentPlatform: SupportPlatform = 'Android'

/** The platforms on which a card is available. */
export function platforms(widget: DashboardWidget): readonly SupportPlatform[] {
  if (widget === 'vpnButton') return ['Android']
  const desktops = ['Windows', 'MacOS', 'Linux'] as const
  return widget === 'networkTakeover' ? desktops : [...desktops, 'Android', 'IOS']
}

export const platformDefaultDashboardWidgets: readonly DashboardWidget[] = [
  'currentOutbound',
  'networkSpeed',
  'outboundMode',
  'profiles',
  'proxyGroups',
]

/** The cards in their order. Also reads the dashboards of older versions, which had other cards. */
export const dashboardWidgets = new Kind(
  (json) => dashboardWidgetsFromJson(listOf(anyJson).fromJson(json)),
  listOf(DashboardWidget).toJson,
)

function dashboardWidgetsFromJson(stored: readonly Json[]): readonly DashboardWidget[] {
  // Unknown names vanish, and names that share a card leave one at the first position: 'tunButton'
  // and 'systemProxyButton' give a single 'networkTakeover'.
  const widgets = new Set(stored.flatMap((name) => widgetsByName.get(name) ?? []))
  // A list that names this card is taken as it is; other lists get it added below.
  if (stored.includes('currentOutbound')) return [...widgets]
  const names = new Set(stored.map((name) => (name === 'outboundModeV2' ? 'outboundMode' : name)))
  // An empty list passes "every", so [] and ['runTime'] both give just 'currentOutbound', while
  // ['runTime', 'unheard'] gives the default.
  const nothingIsLeft = widgets.size === 0 && !stored.every((name) => goneWidgets.has(name))
  if (nothingIsLeft || sameContent(names, formerDefault)) {
    return platformDefaultDashboardWidgets
  }
  return ['currentOutbound', ...widgets]
}

const widgetsByName = new Map<Json, DashboardWidget>([
  ...DashboardWidget.names.map((name) => [name, name] as const),
  ['networkDetection', 'intranetIp'],
  ['outboundModeV2', 'outboundMode'],
  ['systemProxyButton', 'networkTakeover'],
  ['tunButton', 'networkTakeover'],
  ['connections', 'connectionStats'],
  ['requests', 'connectionStats'],
  ['dnsQueries', 'connectionStats'],
  ['trafficUsage', 'networkSpeed'],
])

/**
 * Names listed here count as known though they have no card, so they don't bring back the default.
 */
const goneWidgets = new Set<Json>(['runTime', 'overrideDnsButton', 'overrideNtpButton'])

/**
 * Compared after 'outboundModeV2' is renamed, so it must hold 'outboundMode'.
 */
const formerDefault = new Set<Json>([
  'networkSpeed',
  'systemProxyButton',
  'tunButton',
  'outboundMode',
  'networkDetection',
  'trafficUsage',
  'intranetIp',
])
