/*
 * Renders three numbered steps and replaces the number of each finished one with a check mark. A
 * single number, derived from the stage, separates the finished steps from the current one.
 */
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import type { PaymentStage, PaymentState } from './state.ts'
import './progress.css'

/** Shows which of the three steps are done: order, payment and activation. */
export function StorePaymentProgress({
  state: { stage, paymentConfirmed },
}: {
  state: PaymentState
}) {
  const texts = useAppLocalizations()
  // A timeout is the one stage that the table can't place alone: with a confirmed payment, the
  // activation is what is still pending.
  const step = stage === 'timedOut' && paymentConfirmed ? 2 : steps[stage]
  const names = [texts.storeConfirmOrder, texts.storePaymentStep, texts.storeActivationStep]
  return (
    <ol className="store-payment-progress">
      {names.map((name, index) => (
        <li key={name} data-done={index < step} aria-current={index === step && 'step'}>
          <span aria-hidden="true">
            {index < step ? <GlyphIcon glyph={Glyphs.check} size={13} /> : index + 1}
          </span>
          {name}
        </li>
      ))}
    </ol>
  )
}

/**
 * Each value is both the count of finished steps and the index of the current one. With 1, the
 * order is checked and the payment is current; with 3, all are checked and none is current.
 */
const steps: Record<PaymentStage, number> = {
  choosing: 0,
  accountChanged: 0,
  waiting: 1,
  timedOut: 1,
  cancelled: 1,
  processing: 2,
  syncFailed: 2,
  settled: 3,
  discounted: 3,
}
