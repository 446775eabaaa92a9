import type { JsonObject } from '../common/records/json.ts'
import {
  boolean,
  integer,
  listOf,
  mapOf,
  number,
  oneOf,
  string,
  type ValueOf,
} from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'
import { salvaging } from '../common/records/salvage.ts'
import { type DashboardWidget, dashboardWidgets } from './dashboard-widget.ts'
import { defaultFilters, Filter } from './filter.ts'

export const TabAnimation = oneOf(['slide', 'fade'])
export type TabAnimation = ValueOf<typeof TabAnimation>

/** Which connections are listed: recent ones or open ones. */
export const RequestFeed = oneOf(['recent', 'live'])
export type RequestFeed = ValueOf<typeof RequestFeed>

export const RestoreStrategy = oneOf(['compatible', 'override'])
export type RestoreStrategy = ValueOf<typeof RestoreStrategy>

export const EditorFontSize = oneOf(['standard', 'large', 'extraLarge'])
export type EditorFontSize = ValueOf<typeof EditorFontSize>

/** In pixels. */
export const fontSize: Record<EditorFontSize, number> = { standard: 16, large: 18, extraLarge: 20 }

const widgets: readonly DashboardWidget[] = [
  'currentOutbound',
  'networkSpeed',
  'outboundMode',
  'vpnButton',
  'networkTakeover',
  'intranetIp',
  'serviceStatus',
  'profiles',
  'proxyGroups',
  'connectionStats',
]

const userAgents = ['clash-verge/v2.4.2', 'ClashforWindows/0.19.23']

/** The app's general settings. Some are not read by this version, and are kept for others. */
export const AppSettingProps = salvaging(
  'app settings',
  record(
    {
      /** Language, script and country joined by "_"; null follows the device. */
      locale: string.orNull,
      dashboardWidgets: dashboardWidgets.or(widgets),
      /** Whether the statistics omit direct traffic. */
      onlyStatisticsProxy: boolean.or(false),
      showNotificationStopAction: boolean.or(true),
      /** Whether account notices also appear as system notifications while the app isn't visible. */
      showSystemNotifications: boolean.or(false),
      autoLaunch: boolean.or(false),
      silentLaunch: boolean.or(false),
      /** Whether the app connects when it starts. */
      autoRun: boolean.or(false),
      /** Whether the core sends its log to the app while connected. */
      openLogs: boolean.or(false),
      /** Whether connections are closed, not only reset, when another proxy is chosen. */
      closeConnections: boolean.or(true),
      requestFeed: RequestFeed.or('live'),
      /** In milliseconds. */
      delayTestTimeout: integer.or(8000),
      tabAnimation: TabAnimation.or('fade'),
      floatingNavigationBar: boolean.or(true),
      autoCheckUpdate: boolean.or(true),
      /** Whether the sidebar shows its labels. */
      sidebarExpanded: boolean.or(true),
      acceptedDisclaimerVersion: integer.or(0),
      minimizeOnExit: boolean.or(true),
      /** Whether the app is hidden in the system's list of recent apps. */
      hidden: boolean.or(false),
      developerMode: boolean.or(false),
      restoreStrategy: RestoreStrategy.or('compatible'),
      showTrayTitle: boolean.or(true),
      monochromeTrayIcon: boolean.or(true),
      /** Whether the certificates of servers are checked. */
      checkCertificate: boolean.or(true),
      userAgents: listOf(string).or(userAgents),
      filters: listOf(Filter).or(defaultFilters),
      hideIp: boolean.or(false),
      editorLineWrap: boolean.or(false),
      editorFontSize: EditorFontSize.or('standard'),
      serviceOrder: listOf(string).or([]),
      disabledServices: listOf(string).or([]),
      tableColumnWidths: mapOf(mapOf(number)).or(new Map()),
      recordGroupings: mapOf(string).or(new Map()),
      inviteBannerDismissed: boolean.or(false),
    },
    { upgrade: upgradeAppSettings },
  ),
)
export interface AppSettingProps extends ValueOf<typeof AppSettingProps> {}

/** Reads settings by the names of older versions where the present name is missing. */
function upgradeAppSettings(json: JsonObject): JsonObject {
  const { customUserAgent, showLabel = null, isAnimateToPage } = json
  const ownAgent = typeof customUserAgent === 'string' ? customUserAgent.trim() : ''
  const hasOwnAgent = ownAgent !== '' && !userAgents.includes(ownAgent)
  return {
    userAgents: hasOwnAgent ? [...userAgents, ownAgent] : null,
    sidebarExpanded: showLabel,
    tabAnimation:
      typeof isAnimateToPage === 'boolean' ? (isAnimateToPage ? 'slide' : 'fade') : null,
    ...json,
  }
}
