/*
 * Lays out the Connect tab and works out what its mascot, status badge and failure text say. The
 * parts pass no data to each other: each reads the shared providers itself, so a change of
 * account, connection status or clash mode reaches them separately. The mascot button takes its
 * label, busy state and press action from `useConnectionControl`. The badge and the failure text
 * both go through `useStatusText`, which is how the failure knows when it would only repeat the
 * badge.
 */
import { useId } from 'react'
import { elasticPress } from '../../../kit/controls/press/elastic-press.ts'
import { announced } from '../../../kit/status/live-region.tsx'
import {
  connectionLabel,
  mascotExpression,
  simpleAccountProvider,
} from '../../account/plan/presentation.ts'
import { simpleConnectionActionProvider } from '../../connection/toggle-action.ts'
import { PebboMascot } from '../../elements/mascot/pebbo-mascot.tsx'
import { Cards } from '../../elements/pages/cards.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleStatusBadge } from '../../elements/status-badge.tsx'
import { PlatformNotificationBell } from '../../notices/bell.tsx'
import { PlatformNoticeStrip } from '../../notices/strip.tsx'
import { derive } from '../../state/container/provide.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { platformOnlyProvider } from '../../state/view/size.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { PlatformMembershipCard } from '../membership/card.tsx'
import { SimpleConnectionCard } from './connection-card.tsx'
import { connectionStatusProvider, hasConnectionToShowProvider } from './connection-status.ts'
import { SimpleSpeedReadout } from './speed-readout.tsx'
import { useConnectionControl } from './use-connection-control.ts'
import './connection-view.css'

/** The Connect tab. */
export function SimpleConnectionView() {
  const texts = useAppLocalizations()
  const adaptive = useProvider(platformOnlyProvider)
  return (
    <Scaffold
      title={texts.simpleConnection}
      extraActions={[<PlatformNotificationBell key="bell" />]}
    >
      <main className="simple-connection-view" data-adaptive={adaptive}>
        <div className="blocks">
          <div className="account">
            <Cards>
              <PlatformNoticeStrip />
              <PlatformMembershipCard showStoreEntry />
            </Cards>
          </div>
          <Cards>
            <Stage />
          </Cards>
          <div className="controls">
            <Cards>
              <Failure />
              <SimpleSpeedReadout />
              <SimpleConnectionCard />
            </Cards>
          </div>
        </div>
      </main>
    </Scaffold>
  )
}

/** The mascot, which is a button to connect too, and the connection's status. */
function Stage() {
  // A busy button gets `aria-disabled` rather than `disabled`, so it keeps the focus and still
  // receives clicks. That works because `press` itself does nothing while busy.
  const { label, isBusy, press } = useConnectionControl()
  const { state, expression } = useProvider(mascotProvider)
  const status = useStatusText()
  // Links the badge to the button as its description. The link is dropped when both texts are
  // equal, as when both read `texts.connecting`, or a screen reader would say the same words
  // twice.
  const statusId = useId()
  return (
    <div className="stage">
      <button
        ref={elasticPress}
        type="button"
        className="pressable ink mascot-button"
        aria-label={label}
        aria-describedby={status === label ? undefined : statusId}
        aria-disabled={isBusy}
        onClick={press}
      >
        <PebboMascot state={state} expression={expression} size="var(--mascot)" />
      </button>
      <div id={statusId} ref={announced} className="status">
        <SimpleStatusBadge positive={state === 'connected'}>{status}</SimpleStatusBadge>
      </div>
    </div>
  )
}

/**
 * Picks the state and the expression together, so that they can't contradict each other. The first
 * matching case wins, and `Stage` also colours the badge by the resulting `state`.
 */
const mascotProvider = derive(({ watch }) => {
  const account = watch(simpleAccountProvider)
  const status = watch(connectionStatusProvider)
  const rests = { state: 'disconnected', expression: mascotExpression(account) } as const
  // Without a connection to show, the mascot rests even if the status is 'connected', and the
  // badge isn't positive either.
  if (!watch(hasConnectionToShowProvider) || status === 'disconnected') return rests
  // Looks disconnected too, but with a fixed expression instead of the account's.
  if (status === 'suspended') return { state: 'disconnected', expression: 'disconnected' } as const
  // The remaining statuses serve as state and expression unchanged, so 'connecting' gives
  // 'connecting' twice. Only the failure has another name here, because its status is also a key
  // of the texts.
  const state = status === 'simpleConnectionFailed' ? 'failed' : status
  return { state, expression: state } as const
})

function useStatusText(): string {
  const texts = useAppLocalizations()
  const account = useProvider(simpleAccountProvider)
  const status = useProvider(connectionStatusProvider)
  const isDirect = useProvider(patchClashConfigProvider, ({ mode }) => mode === 'direct')
  const hasConnection = useProvider(hasConnectionToShowProvider)
  // Without a connection to show, the text is about the account, whatever the status is.
  if (!hasConnection) return connectionLabel(account, texts)
  // The status is itself the key of its text, so a new status needs a text of the same name.
  // Direct mode replaces only 'connected': while connecting in direct mode, the text is still
  // `texts.connecting`.
  return texts[status === 'connected' && isDirect ? 'simpleDirectRunning' : status]
}

/** Why the last attempt to connect or disconnect has failed, unless the status already explains it. */
function Failure() {
  const texts = useAppLocalizations()
  const action = useProvider(simpleConnectionActionProvider)
  const isBusy = useProvider(connectionStatusProvider, (status) => status === 'connecting')
  const status = useStatusText()
  // A new attempt hides the previous error as soon as the status is 'connecting', even if the
  // action still holds it.
  if (isBusy || action.status !== 'failed') return null
  const reason = userFacingErrorMessage(action.error, texts)
  // Compares the finished texts in the person's language, so a reason is left out only if it
  // matches the badge word for word.
  if (reason === status) return null
  return (
    <p ref={announced} className="failure">
      {reason}
    </p>
  )
}
