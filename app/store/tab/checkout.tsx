/*
 * Sums up the chosen offer and starts the purchase. The offer comes from the plan list, while the
 * account's state decides between renewing and buying and picks the note for guests or for
 * signed-in people. The press itself is left to `onBuy`.
 */
import { FilledButton } from '../../../kit/controls/button.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { simpleAccountProvider } from '../../account/plan/presentation.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { planPeriodLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { formatPlatformPrice } from '../records/money.ts'
import type { StoreOffer } from './offers.ts'
import './checkout.css'

/** The total price with the buy button: a bar at the bottom, or a panel in a wide window. */
export function StoreCheckout({ offer, onBuy }: { offer: StoreOffer; onBuy: () => void }) {
  const texts = useAppLocalizations()
  const { status, state } = useProvider(simpleAccountProvider)
  const { plan, months, price, restricted } = offer
  // Renewing needs the same plan and a status of paid or expired. Without a subscription the ids
  // differ, and in other statuses even the own plan gets the ordinary label.
  const period = planPeriodLabel(offer.period, texts)
  const renews =
    state.subscription?.planId === plan.id && (status === 'paid' || status === 'expired')
  // The button is disabled for a restricted offer, which arrives here when `chosenOffer` finds
  // nothing but restricted ones and falls back to the first.
  return (
    <section className="store-checkout" aria-label={texts.storeOrderSummary}>
      <h2 className="wide">{texts.storeOrderSummary}</h2>
      <p className="wide chosen">
        <small>{plan.name}</small>
        <span>{texts.storePeriodMonths(period, months)}</span>
      </p>
      <p ref={announced} className="total">
        <small>{`${texts.storePlanTotal} · ${period}`}</small>
        <b>{formatPlatformPrice(price)}</b>
      </p>
      <small className="wide once">{texts.storeSubscriptionMonths(months)}</small>
      <FilledButton disabled={restricted} onClick={onBuy}>
        {renews ? texts.simpleStoreRenew : texts.storeBuyNow}
      </FilledButton>
      <small className="wide note">
        {state.session === null
          ? texts.simpleGuestPurchaseNotice
          : texts.platformPurchaseSyncNotice}
      </small>
    </section>
  )
}
