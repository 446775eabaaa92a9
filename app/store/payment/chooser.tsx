import { useEffect, useState } from 'react'
import { useIsObstructed } from '../../../kit/routes/covered.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { reveal } from '../../elements/reveal.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { bottomLine } from '../bill/amounts.ts'
import { StorePaymentFooter } from '../bill/body.tsx'
import { StorePaymentButton } from '../bill/button.tsx'
import { Waiting } from '../waiting.tsx'
import { ChosenMethod } from './method-row.tsx'
import type { PaymentProps } from './props.ts'
import { canStart, fee, needsMethod } from './state.ts'

/** The payment method of an order that is still to be confirmed, or what keeps it from being so. */
export function Chooser(payment: PaymentProps) {
  const texts = useAppLocalizations()
  const { flow, state } = payment
  const { quote, method, message, busy, creating } = state
  if (busy) return <Waiting />
  const isUnpriced = quote === null || creating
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
  const [label, amount] = quote
    ? bottomLine(quote, fee(state), 'quoted', texts)
    : [texts.storeConfirmOrder, '—']
  const isObstructed = useIsObstructed()
  const hasStood = useHasStood(canStart(state) && !isObstructed ? `${label} ${amount}` : null)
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
          enabled={hasStood}
          loading={busy}
          onPressed={() => flow.start()}
        />
      }
    />
  )
}

/**
 * Whether a price could be confirmed for longer than a double press lasts. The button comes up right where "Buy now" was,
 * or from below a sheet, and what the balance covers is paid with that one press.
 */
function useHasStood(price: string | null): boolean {
  const [stood, setStood] = useState<string | null>(null)
  useEffect(() => {
    const timer = setTimeout(() => setStood(price), 500)
    return () => {
      clearTimeout(timer)
      setStood(null)
    }
  }, [price])
  return price !== null && stood === price
}
