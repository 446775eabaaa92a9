import { expect, test } from 'vitest'
import { dashboardWidgets, platformDefaultDashboardWidgets } from './dashboard-widget.ts'

test.each([
  [
    ['currentOutbound', 'trafficUsage', 'networkSpeed', 'unheard', 'memoryInfo'],
    ['currentOutbound', 'networkSpeed', 'memoryInfo'],
  ],
  [
    ['tunButton', 'connections'],
    ['currentOutbound', 'networkTakeover', 'connectionStats'],
  ],
  // The usual dashboard of older versions, in any order.
  [
    [
      'trafficUsage',
      'intranetIp',
      'outboundModeV2',
      'tunButton',
      'networkSpeed',
      'systemProxyButton',
      'networkDetection',
    ],
    platformDefaultDashboardWidgets,
  ],
  // Removed cards are left out. If only unknown names are left, the default dashboard is shown.
  [['runTime'], ['currentOutbound']],
  [[], ['currentOutbound']],
  [['runTime', 'unheard'], platformDefaultDashboardWidgets],
])('reads the dashboard %j', (stored, widgets) => {
  expect(dashboardWidgets.fromJson(stored)).toEqual(widgets)
})
