/*
 * Turns the approval's state into a page: the asking computer on top, and below it a spinner, the
 * decision or the outcome, depending on the phase. User input goes back to the QrApproval
 * notifier, whose changes render the page again. The one thing decided here is the loss of the
 * session, which is laid over the notifier's state without changing it.
 */
import { FilledButton, TextButton } from '../../../kit/controls/button.tsx'
import { Card } from '../../../kit/controls/card.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { ActivityIndicator } from '../../../kit/indicators/activity-indicator.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimplePage } from '../../elements/pages/page.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { Waiting } from '../../elements/waiting.tsx'
import type { PlatformQrPayload } from '../../platform/operations/qr-sign-in.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { DeviceChoices } from '../devices/choices.tsx'
import { joinDetails, quotaUsage, versionsOf } from '../devices/labels.ts'
import { AccountGlyphs } from '../glyphs.ts'
import { useSameAccount } from '../session/use-same-account.ts'
import {
  canApprove,
  need,
  QrApproval,
  type QrApprovalState,
  qrApprovalProvider,
  selfSelected,
} from './approval.ts'
import './confirm-page.css'

/** Shows which computer asks to be signed in, and lets the person approve or refuse it. */
export function PlatformQrConfirmPage({ payload }: { payload: PlatformQrPayload }) {
  const texts = useAppLocalizations()
  // The route's id is part of the key, so opening the page again gets an approval of its own,
  // while renders of the same opening share one.
  const provider = qrApprovalProvider(useRoute().route.id, payload)
  const latest = useProvider(provider)
  const approval = useContainer().notifier(provider)
  // Without its session, the phone can't approve any more. What it has sent already may still hold.
  const isTooLate = !useSameAccount() && latest.phase === 'ready' && latest.work === null
  // The replacement is for display only. It applies while the phase is ready and no request is
  // running; with a confirmation under way or already approved, the real state stays visible,
  // because the computer may still get signed in.
  const state: QrApprovalState = isTooLate
    ? { ...latest, phase: 'failed', error: texts.platformSessionInvalid }
    : latest
  // From here on the page uses the adjusted state, so a lost session leads to Outcome with its
  // error and the buttons for approving and cancelling disappear.
  const { scan, phase } = state
  return (
    <SimplePage title={texts.platformConfirmTitle}>
      <Card passive className="asking-computer" radius={24}>
        <GlyphIcon glyph={AccountGlyphs.monitor} size={34} />
        <div>
          <h2>{scan?.model || texts.platformConfirmDesktop}</h2>
          {scan && <small>{joinDetails(versionsOf(scan))}</small>}
        </div>
        <p>{texts.platformConfirmHint}</p>
      </Card>
      <div className="qr-approval" ref={keepFocusWithin}>
        {phase === 'loading' ? (
          <Waiting />
        ) : phase === 'ready' || phase === 'approved' ? (
          <Decision state={state} approval={approval} />
        ) : (
          <Outcome state={state} />
        )}
      </div>
    </SimplePage>
  )
}

/**
 * The state is passed beside the notifier because it may be the adjusted one, which the notifier
 * itself doesn't hold.
 */
interface ApprovalProps {
  state: QrApprovalState
  approval: QrApproval
}

/**
 * Covers both open phases. In ready it offers the device choice and the approve button; in
 * approved it shows a hint and a spinner while the computer is awaited. The cancel button stays in
 * both, since a given approval can still be withdrawn until the computer has used it. An error
 * appears above either without ending anything.
 */
function Decision({ state, approval }: ApprovalProps) {
  const texts = useAppLocalizations()
  const { phase, error, work } = state
  return (
    <>
      {error && <InlineMessage answers level="error" message={error} />}
      {phase === 'approved' ? (
        <>
          <InlineMessage level="info" message={texts.platformConfirmApprovedHint} />
          <ActivityIndicator size={24} />
        </>
      ) : (
        <>
          <DeviceLimit state={state} approval={approval} />
          <FilledButton
            disabled={work !== null || !canApprove(state)}
            onClick={() => void approval.confirm()}
          >
            {work === 'approving' ? texts.platformConfirmBusy : texts.platformConfirmAction}
          </FilledButton>
        </>
      )}
      <TextButton disabled={work !== null} onClick={() => void approval.cancel()}>
        {texts.cancel}
      </TextButton>
    </>
  )
}

/** Shows the device limit and, if it is reached, the choice of devices to sign out. */
function DeviceLimit({ state, approval }: ApprovalProps) {
  const texts = useAppLocalizations()
  const summary = state.scan?.deviceSummary
  // While a request runs, the choices lose their change handlers. The selection was sent with the
  // confirmation and also decides afterwards whether this phone signs out, so it must not change
  // in between.
  const isIdle = state.work === null
  // A scan without a summary shows no limit. The approve button still works then, because the
  // number of devices needed is 0.
  if (!summary) return null
  return (
    <>
      <small>{quotaUsage(summary, texts)}</small>
      {need(state) > 0 && (
        <DeviceChoices
          title={texts.platformConfirmNeedsSelect}
          devices={summary.devices}
          detailsOf={({ osVersion }) => [osVersion]}
          selected={state.selected}
          onChange={isIdle ? (selected) => approval.select(selected) : undefined}
        />
      )}
      {selfSelected(state) && (
        <>
          <InlineMessage level="warning" message={texts.platformConfirmSelfLogoutHint} />
          <SimpleSection>
            <ListItem.checkbox
              title={texts.platformConfirmSelfLogoutAccept}
              value={state.acknowledged}
              onChanged={isIdle ? (value) => approval.acknowledge(value) : undefined}
            />
          </SimpleSection>
        </>
      )}
    </>
  )
}

/**
 * Shows how the approval ended. An error takes precedence over the phase, so failed shows its
 * reason; without one, done and cancelled each get their own success message.
 */
function Outcome({ state }: { state: QrApprovalState }) {
  const texts = useAppLocalizations()
  const { route } = useRoute()
  // The selection outlives the end of the approval, so it still tells whether this phone was among
  // the devices to sign out.
  const done = selfSelected(state) ? texts.platformConfirmDoneSelf : texts.platformConfirmDone
  return (
    <>
      <InlineMessage
        level={state.error === null ? 'success' : 'error'}
        message={state.error ?? (state.phase === 'done' ? done : texts.platformQrCancelled)}
      />
      <FilledButton onClick={() => route.close(null)}>{texts.close}</FilledButton>
    </>
  )
}
