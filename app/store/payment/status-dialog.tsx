/*
 * Announces the progress of a payment in a dialog above the page. The hook listens to the
 * payment's state and opens the dialog, which then reads the same state by itself, so its text and
 * picture change in place. It closes when the person confirms it, or when the order turns out to
 * be cancelled or discounted.
 */
import { useEffect } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { AlertDialog } from '../../../kit/dialogs/alert-dialog.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { PebboExpressionIcon } from '../../elements/mascot/expression-icon.tsx'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import type { Provider } from '../../state/container/provider.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import type { PaymentState } from './state.ts'
import './status-dialog.css'

/** Shows a dialog whenever `announced` changes. A dialog that is still open is updated. */
export function useStatusDialog(payment: Provider<PaymentState>): void {
  const { read, listen } = useContainer()
  useEffect(() => {
    // Lives as long as the subscription and keeps a second dialog from opening on top of the
    // first.
    let isOpen = false
    const show = async () => {
      isOpen = true
      // The promise settles when the dialog closes, and only then may a new announcement open
      // another.
      await read(dialogsProvider).showCommonDialog<null>((close) => (
        <StatusDialog payment={payment} close={close} />
      ))
      isOpen = false
    }
    // The returned function ends the subscription when the effect is cleaned up. If "processing"
    // is followed by "completed" while the dialog is open, that dialog changes; if it was closed
    // in between, a new one appears.
    return listen(payment, ({ announced }, before) => {
      if (announced !== null && announced !== before?.announced && !isOpen) void show()
    })
  }, [payment, read, listen])
}

function StatusDialog({
  payment,
  close,
}: {
  payment: Provider<PaymentState>
  close: (answer: null) => void
}) {
  const texts = useAppLocalizations()
  const state = useProvider(payment)
  // The page itself explains why the order won't be activated.
  const isOverruled = state.stage === 'cancelled' || state.stage === 'discounted'
  // Closing changes state outside this component, so it has to happen in an effect and not while
  // rendering.
  useEffect(() => {
    if (isOverruled) close(null)
  }, [isOverruled, close])
  const [title, text] = news(state, texts)
  return (
    <AlertDialog
      title={title}
      actions={
        <TextButton autoFocus onClick={() => close(null)}>
          {texts.done}
        </TextButton>
      }
    >
      <div className="payment-status">
        {state.announced && (
          <PebboExpressionIcon
            expression={state.announced === 'completed' ? 'connected' : 'connecting'}
            size={112}
          />
        )}
        <p ref={announced}>{text}</p>
      </div>
    </AlertDialog>
  )
}

/**
 * Goes from the most to the least pressing news: a changed account overrides any progress, and the
 * texts for a completed order come last.
 */
function news(
  { stage, announced, quote }: PaymentState,
  texts: AppLocalizations,
): [title: string, text: string] {
  if (stage === 'accountChanged')
    return [texts.platformSessionInvalid, texts.platformSessionInvalid]
  if (announced !== 'completed') {
    // Amounts are in cents, so below 1 means nothing was paid. An order covered by the balance has
    // a total of 0 but a balance amount of, say, 500, and still counts as a payment. Without a
    // quote, the title speaks of the order only.
    const wasFree = !quote || (quote.totalAmount < 1 && quote.balanceAmount < 1)
    return [
      wasFree ? texts.storeOrderConfirmed : texts.storePaymentConfirmedTitle,
      texts.storePaymentProcessing,
    ]
  }
  if (stage === 'syncFailed') return [texts.storePaymentSuccessTitle, texts.storePaymentSyncFailed]
  // "Completed" can be announced before the stage is `settled`; until then the text speaks only of
  // the activation.
  return [
    texts.storePaymentSuccessTitle,
    stage === 'settled' ? texts.storePaymentSuccessHint : texts.storeActivationComplete,
  ]
}
