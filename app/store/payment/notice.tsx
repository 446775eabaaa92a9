/*
 * Turns the stage of the order into one sentence, with an icon that differs only for a settled
 * order. While the person is still choosing there is no sentence, and nothing is rendered. The
 * text is derived from the state on each render, while `reveal` is called only when the stage
 * changes.
 */
import { useEffect, useRef } from 'react'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { reveal } from '../../elements/reveal.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import type { PaymentState } from './state.ts'
import './notice.css'

/** A sentence on the order's status. */
export function StorePaymentNotice({ state, planName }: { state: PaymentState; planName: string }) {
  const text = noticeText(state, planName, useAppLocalizations())
  const success = state.stage === 'settled'
  const notice = useRef<HTMLParagraphElement>(null)
  // While the order waits for the payment, the payment methods matter more than the notice.
  useEffect(() => {
    // The effect depends on the stage alone, so a new text within a stage, as when
    // `paymentConfirmed` changes during a timeout, doesn't call `reveal` again. While choosing,
    // the ref is null, since no paragraph is rendered.
    if (state.stage !== 'waiting') reveal(notice.current)
  }, [state.stage])
  if (text === null) return null
  return (
    <p ref={notice} className="store-payment-notice" data-success={success}>
      <GlyphIcon glyph={success ? AppGlyphs.success : AppGlyphs.shield} size={16} />
      <span ref={announced}>{text}</span>
    </p>
  )
}

function noticeText(
  { stage, paymentConfirmed }: PaymentState,
  planName: string,
  texts: AppLocalizations,
): string | null {
  // Each stage needs an entry, and the type checker reports a missing one. Only a timeout has two
  // meanings: after a confirmed payment it concerns the activation, before that just the polling.
  return {
    choosing: null,
    waiting: texts.storePaymentWaitingNotice,
    processing: texts.storePaymentProcessing,
    timedOut: paymentConfirmed ? texts.storeActivationTimeout : texts.storePaymentPollingPaused,
    syncFailed: texts.storePaymentSyncFailed,
    settled: texts.storePaymentReadyNotice(planName),
    discounted: texts.storePaymentDiscounted,
    cancelled: texts.storePaymentCancelled,
    accountChanged: texts.platformSessionInvalid,
  }[stage]
}
