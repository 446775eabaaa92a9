/*
 * Shows the connection's state and a button that turns it on or off. The component keeps no state
 * of its own: everything comes from providers, and `useStatus` reduces five of them to one text
 * key, which serves as heading and as `data-status`. A click goes to the simple connection action,
 * whose new state then comes back through the same providers. Below the heading stands either the
 * reason for a failure or the current line.
 */
import { FilledButton } from '../../kit/controls/button.tsx'
import { selectedProxyNameProvider, simpleCurrentGroupProvider } from '../lines/groups.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { isStartProvider } from '../state/connection.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { useContainer, useProvider } from '../state/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { userFacingErrorMessage } from '../texts/user-facing-error-message.ts'
import { runningVpnOptionsProvider } from './run-time.ts'
import { simpleConnectionActionProvider } from './simple-connection-action.ts'
import { suspendProvider } from './wifi.ts'
import './connect-control.css'

/** Connects and disconnects, and says which of both it is. There is nothing to connect without a profile. */
export function ConnectControl() {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const action = useProvider(simpleConnectionActionProvider)
  const isOn = useProvider(isStartProvider)
  const status = useStatus()
  const hasProfile = useProvider(currentProfileProvider, (profile) => profile !== null)
  // This return has to follow the hooks above, because React needs the same hooks in the same
  // order at each render.
  if (!hasProfile) return null
  // `false` unless the action has failed. A reason equal to the heading isn't repeated below it;
  // the current line takes its place.
  const reason = action.status === 'failed' && userFacingErrorMessage(action.error, texts)
  return (
    <section className="connect-control" data-status={status} aria-label={texts.simpleConnection}>
      <div role="status">
        <b>{texts[status]}</b>
        {reason && reason !== texts[status] ? <p className="failure">{reason}</p> : <CurrentLine />}
      </div>
      <FilledButton
        aria-disabled={status === 'connecting'}
        onClick={() => void notifier(simpleConnectionActionProvider).toggle()}
      >
        {isOn ? texts.simpleDisconnect : texts.simpleConnect}
      </FilledButton>
    </section>
  )
}

/** The key of the text that says how things are. */
function useStatus() {
  const { status } = useProvider(simpleConnectionActionProvider)
  const isOn = useProvider(isStartProvider)
  const isSuspended = useProvider(suspendProvider)
  const isOpen = useProvider(runningVpnOptionsProvider, (options) => options !== null)
  const core = useProvider(coreStatusProvider)
  // The checks go from strongest to weakest. A core that is connecting shows "connecting" even
  // while `isOn` is still false.
  if (status === 'loading' || core === 'connecting') return 'connecting'
  // A core that is down is a failure only while the connection should be on; otherwise the next
  // check makes it "disconnected".
  if (status === 'failed' || (isOn && core === 'disconnected')) return 'simpleConnectionFailed'
  if (!isOn) return 'disconnected'
  if (isSuspended) return 'suspended'
  // On, but without running VPN options yet, still counts as connecting.
  return isOpen ? 'connected' : 'connecting'
}

function CurrentLine() {
  const group = useProvider(simpleCurrentGroupProvider)
  // The hook can't be skipped when there is no group, so it then asks with a fallback name.
  const line = useProvider(selectedProxyNameProvider(group?.name ?? ''))
  return line && <p>{line}</p>
}
