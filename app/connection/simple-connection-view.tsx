/*
 * Lays out the Connect tab: the account's part, then a stage with the mascot and the status, then
 * the controls. Account standing and connection status are combined twice, once for the mascot's
 * look and once for the status text, and in both an inactive account outranks the connection.
 * Presses go through useConnectionControl, while a failure's reason is read from the toggle
 * action's own state.
 */
import { type ReactNode, useId } from 'react'
import { elasticPress } from '../../kit/controls/elastic-press.ts'
import { PebboMascot } from '../elements/pebbo-mascot.tsx'
import { SimpleScaffold } from '../elements/simple-scaffold.tsx'
import { SimpleStatusBadge } from '../elements/simple-status-badge.tsx'
import { derive } from '../state/provide.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { useProvider } from '../state/use-provider.ts'
import { useAppLocalizations } from '../texts/use-app-localizations.ts'
import { userFacingErrorMessage } from '../texts/user-facing-error-message.ts'
import { accountStandingProvider } from './account-answers.ts'
import { connectionStatusProvider } from './connection-status.ts'
import { simpleConnectionActionProvider } from './simple-connection-action.ts'
import { SimpleConnectionCard } from './simple-connection-card.tsx'
import { SimpleSpeedReadout } from './simple-speed-readout.tsx'
import { useConnectionControl } from './use-connection-control.ts'
import './simple-connection-view.css'

/** The Connect tab. What the account has to say comes first, as `children`. */
export function SimpleConnectionView({ children }: { children?: ReactNode }) {
  const texts = useAppLocalizations()
  return (
    <SimpleScaffold title={texts.simpleConnection}>
      <main className="simple-connection-view">
        <div className="blocks">
          <div className="account">{children}</div>
          <Stage />
          <div className="controls">
            <Failure />
            <SimpleSpeedReadout />
            <SimpleConnectionCard />
          </div>
        </div>
      </main>
    </SimpleScaffold>
  )
}

/** The mascot, which is itself the button to connect, and how things are. */
function Stage() {
  const texts = useAppLocalizations()
  // isBusy sets only aria-disabled, because a button that is really disabled could not keep the
  // keyboard focus. Clicks therefore still arrive, and press has to ignore them itself.
  const { label, isBusy, press } = useConnectionControl()
  const { state, expression } = useProvider(mascotProvider)
  const status = useStatusText()
  // Ties the button to the status text as its description, so that a screen reader gives the
  // current status along with the action.
  const statusId = useId()
  return (
    <div className="stage">
      <button
        ref={elasticPress}
        type="button"
        className="mascot-button"
        aria-label={label}
        aria-describedby={statusId}
        aria-disabled={isBusy}
        onClick={press}
      >
        <PebboMascot state={state} expression={expression} size="var(--mascot)" />
      </button>
      <div id={statusId} role="status" aria-label={texts.simpleConnection}>
        <SimpleStatusBadge positive={state === 'connected'}>{status}</SimpleStatusBadge>
      </div>
    </div>
  )
}

/**
 * Chooses the mascot's state and expression. The order of the checks matters: an inactive account
 * shows its own expression whatever the connection does, for example 'guest'.
 */
const mascotProvider = derive(({ watch }) => {
  const account = watch(accountStandingProvider)
  const status = watch(connectionStatusProvider)
  const rests = { state: 'disconnected', expression: account.expression } as const
  if (!account.isActive || status === 'disconnected') return rests
  // Unlike at rest, the account's expression isn't used here, so a paused connection looks
  // different from one that was never started.
  if (status === 'suspended') return { state: 'disconnected', expression: 'disconnected' } as const
  // The failure status is named after its text, so it is translated to the mascot's 'failed'. The
  // other statuses left at this point serve directly as both state and expression.
  const state = status === 'simpleConnectionFailed' ? 'failed' : status
  return { state, expression: state } as const
})

function useStatusText(): string {
  const texts = useAppLocalizations()
  const account = useProvider(accountStandingProvider)
  const status = useProvider(connectionStatusProvider)
  const isDirect = useProvider(patchClashConfigProvider, ({ mode }) => mode === 'direct')
  if (!account.isActive) return account.label(texts)
  // The status doubles as the key of its text, so a new status needs a text of the same name.
  // Direct mode matters only once connected: while connecting, the usual text is shown.
  return texts[status === 'connected' && isDirect ? 'simpleDirectRunning' : status]
}

/** Why the last attempt has failed. */
function Failure() {
  const texts = useAppLocalizations()
  const action = useProvider(simpleConnectionActionProvider)
  // Past this check the action is known to have failed, which is what makes its error available.
  if (action.status !== 'failed') return null
  return (
    <p className="failure" role="alert">
      {userFacingErrorMessage(action.error, texts)}
    </p>
  )
}
