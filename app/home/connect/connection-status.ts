import { isPlanUnknownProvider } from '../../account/plan/active-plan.ts'
import { isActive, simpleAccountProvider } from '../../account/plan/presentation.ts'
import { runningVpnOptionsProvider } from '../../connection/run-time.ts'
import { simpleConnectionActionProvider } from '../../connection/toggle-action.ts'
import { suspendProvider } from '../../connection/wifi.ts'
import { groupsProvider, simpleCurrentGroupProvider } from '../../lines/groups.ts'
import { isStartProvider } from '../../state/connection.ts'
import { derive } from '../../state/container/provide.ts'
import { coreStatusProvider } from '../../state/core-status.ts'

/** The connection's status, as the key of the text that describes it. */
export type ConnectionStatus =
  'connecting' | 'connected' | 'simpleConnectionFailed' | 'suspended' | 'disconnected'

/** Combines the last action, the core's status and the running connection. */
export const connectionStatusProvider = derive(({ watch }): ConnectionStatus => {
  const action = watch(simpleConnectionActionProvider).status
  const isOn = watch(isStartProvider)
  const core = watch(coreStatusProvider)
  const isOpen = watch(runningVpnOptionsProvider) !== null
  if (action === 'loading' || core === 'connecting') return 'connecting'
  if (action === 'failed' || (isOn && core === 'disconnected')) return 'simpleConnectionFailed'
  if (!isOn) return 'disconnected'
  if (watch(suspendProvider)) return 'suspended'
  return isOpen ? 'connected' : 'connecting'
})

/** Whether to show the connection's status instead of the account's: with a plan, or if connected and it is unknown. */
export const hasConnectionToShowProvider = derive(
  ({ watch }) =>
    isActive(watch(simpleAccountProvider)) ||
    (watch(isStartProvider) && watch(isPlanUnknownProvider)),
)

/** Whether the core's groups are loaded, but none of them contains a usable line. */
export const lacksLinesProvider = derive(
  ({ watch }) => watch(groupsProvider).length > 0 && watch(simpleCurrentGroupProvider) === null,
)
