/*
 * Covers the step before an order exists: Chooser offers the payment method or a retry, and
 * ConfirmationFooter shows the price with the button that places the order. Both draw on the same
 * flow state and call back into the flow. The button stays disabled until the price shown has
 * stood still for a moment, so a press can't confirm something that has only just appeared.
 */
import { useEffect, useState } from 'react'
import { useIsObstructed } from '../../../kit/routes/covered.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { reveal } from '../../elements/reveal.ts'
import { Waiting } from '../../elements/waiting.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { bottomLine } from '../bill/amounts.ts'
import { StorePaymentFooter } from '../bill/body.tsx'
import { StorePaymentButton } from '../bill/button.tsx'
import { ChosenMethod } from './method-row.tsx'
import type { PaymentProps } from './props.ts'
import { canStart, fee, needsMethod } from './state.ts'

/** The choice of the payment method before an order is confirmed, or the failure that prevents it. */
export function Chooser(payment: PaymentProps) {
  const texts = useAppLocalizations()
  const { flow, state } = payment
  const { quote, method, message, busy, creating } = state
  // While the flow is busy, old choices and messages give way to the waiting sign, so no method
  // can be chosen during a request.
  if (busy) return <Waiting />
  // `creating` stays set when an order was sent but its answer got lost. Retry must then prepare
  // the flow anew, which finds such an order, because the price alone can't tell whether one was
  // placed.
  const isUnpriced = quote === null || creating
  // The ref is set only along with a message, so the page moves to an error but stays put when
  // there is none.
  return (
    <div className="stack" ref={message === null ? undefined : reveal}>
      {message !== null && <InlineMessage level="error" message={message} />}
      {isUnpriced || (needsMethod(state) && method === null) ? (
        <StorePaymentButton
          label={texts.retry}
          onPressed={() => (isUnpriced ? flow.prepare() : flow.loadMethods())}
        />
      ) : (
        <>
          {needsMethod(state) && (
            <SimpleSection title={texts.storePaymentMethod}>
              <ChosenMethod {...payment} />
            </SimpleSection>
          )}
          <small className="hint">{texts.storePreviewHint}</small>
        </>
      )}
    </div>
  )
}

export function ConfirmationFooter({ flow, state }: PaymentProps) {
  const texts = useAppLocalizations()
  const { quote, busy } = state
  // Without a quote there is no amount, and both the label and the button fall back to the general
  // wording for confirming.
  const [label, amount] = quote
    ? bottomLine(quote, fee(state), 'quoted', texts)
    : [texts.storeConfirmOrder, null]
  const isObstructed = useIsObstructed()
  // Label and amount together form the key that has to stand still, so a change in either starts
  // the wait again. A page that is covered gives null, so the wait begins anew once it is
  // uncovered.
  const isConfirmable = useIsConfirmable(
    canStart(state) && !isObstructed ? `${label} ${amount}` : null,
  )
  const confirmation =
    quote?.operation === 'renewal'
      ? texts.storeConfirmRenewal
      : quote?.operation === 'change'
        ? texts.storeConfirmChange
        : texts.storeConfirmPurchase
  return (
    <StorePaymentFooter
      label={label}
      amount={amount}
      button={
        <StorePaymentButton
          label={quote ? confirmation : texts.storeConfirmOrder}
          enabled={isConfirmable}
          loading={busy}
          onPressed={() => flow.start()}
        />
      }
    />
  )
}

/**
 * Whether the price could be confirmed for at least 500 ms, longer than a double tap takes. The button appears where
 * "Buy now" was, or when a sheet closes, and a single press pays an order that the balance covers.
 */
function useIsConfirmable(price: string | null): boolean {
  const [stood, setStood] = useState<string | null>(null)
  // If a price appears at 0 ms and another replaces it at 300 ms, the first timer is cleared and
  // the second price can be confirmed at 800 ms.
  useEffect(() => {
    const timer = setTimeout(() => setStood(price), 500)
    return () => {
      clearTimeout(timer)
      // Forgetting the old price matters when it comes back: without this, going from one price to
      // another and back would enable the button at once.
      setStood(null)
    }
  }, [price])
  // The comparison disables the button in the very render that brings a new price, before the
  // effect has had a chance to clean up.
  return price !== null && stood === price
}
