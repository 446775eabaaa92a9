/*
 * Lets people choose a plan and a period and passes the purchase on. The plans are grouped into
 * tiers at each render, and a tier and an offer are picked from them by the own plan, by a request
 * from elsewhere or by what was pressed. `choice` holds the press and `chooser` the person it
 * belongs to, so a guest's choice survives signing in but isn't inherited by the next person.
 */
import { useEffect, useId, useState } from 'react'
import { TextButton } from '../../../kit/controls/button.tsx'
import { accountEmailProvider } from '../../account/session/signed-in.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { SimpleSegmentedControl } from '../../elements/segmented-control.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { ownPlanIdProvider, storePlanRequestProvider } from '../open-store.tsx'
import type { Purchase } from '../payment/flow.ts'
import type { PlatformPlan } from '../records/plan.ts'
import { StorePlanBenefits } from './benefits.tsx'
import { StoreCheckout } from './checkout.tsx'
import {
  bestValue,
  chosenOffer,
  longerIsCheaper,
  type StoreOffer,
  sameBenefits,
  type Tier,
  tiersOf,
} from './offers.ts'
import { StorePeriodChoice } from './period-choice.tsx'

interface PlanListProps {
  plans: readonly PlatformPlan[]
  onBuy: (purchase: Purchase) => void
}

/** The choice of a plan and a period, with the plan's benefits and the buy button. */
export function PlanList({ plans, onBuy }: PlanListProps) {
  const texts = useAppLocalizations()
  const { notifier } = useContainer()
  const requested = useProvider(storePlanRequestProvider)
  const own = useProvider(ownPlanIdProvider)
  // A null key means that nothing is settled yet: the own plan is shown once it is known, or else
  // the first. Without an offer, the period is left to `chosenOffer`.
  const [choice, setChoice] = useState<{ key: bigint | null; offer?: StoreOffer }>({ key: null })
  const email = useProvider(accountEmailProvider)
  const [chooser, setChooser] = useState(email)
  // Whoever signs in after somebody else begins with their own plan.
  if (email !== null && email !== chooser) {
    // Set while rendering, so React renders again before anything of the last person's choice is
    // shown. A sign-out leaves `chooser` as it is; that is how the next sign-in is recognised as
    // somebody else's.
    setChooser(email)
    if (chooser !== null) setChoice({ key: null })
  }
  // To ask for the own plan is to begin anew.
  const asked = requested === own ? null : requested
  // The request is still there on the next render, so the condition has to turn false once the
  // choice matches. Otherwise this would render without end.
  if (requested !== null && (asked !== choice.key || choice.offer)) setChoice({ key: asked })
  // Cleared after rendering, so that the request is used once and asking for the same plan later
  // counts again.
  useEffect(() => {
    if (requested !== null) notifier(storePlanRequestProvider).set(null)
  }, [requested, notifier])

  const tiers = tiersOf(plans)
  // An own plan without offers is passed over, so the store begins with something that can be
  // bought.
  const first = tiers.find(({ key, offers }) => key === own && offers.length > 0)?.key
  // If the chosen plan has vanished from the service's list, the first tier takes its place.
  const tier = tiers.find(({ key }) => key === (choice.key ?? first)) ?? tiers[0]
  const offer = tier && chosenOffer(tier, choice.offer?.period ?? null)
  // A tier without offers still has a plan, whose benefits and traffic reset stay available.
  const plan = offer?.plan ?? tier?.plans[0]
  const noPlans = <InlineMessage level="error" message={texts.storeNoPlans} />
  if (!tier || !plan) return noPlans
  // The own plan may arrive later. It must not replace what somebody has pressed, even if that press changed nothing.
  const keepTier = () => {
    // Ties the choice to whoever is here now. After Bob signs out, a guest's press sets this to
    // null; if it stayed at Bob, the next sign-in would throw the guest's choice away.
    setChooser(email)
    setChoice({ ...choice, key: tier.key })
  }
  // Clicks from everything inside bubble up to this element, the buy button's too. It has no box
  // of its own, so the layout treats its children as if it weren't there.
  return (
    <div style={{ display: 'contents' }} onClick={keepTier}>
      <div className="plan">
        {tiers.length > 1 && (
          <SimpleSegmentedControl
            label={texts.simpleStore}
            items={tiers.map(({ key, plans }) => [String(key), plans[0].name])}
            value={String(tier.key)}
            onChange={(key) => setChoice({ key: BigInt(key) })}
          />
        )}
        <StorePlanBenefits plan={plan} sameBenefits={sameBenefits(tier)} />
      </div>
      {plan.prices.has('resetTraffic') && (
        <TextButton className="reset" onClick={() => onBuy({ plan, period: 'resetTraffic' })}>
          {texts.storePeriodResetTraffic}
        </TextButton>
      )}
      {offer ? (
        <div className="sale">
          <Periods
            tier={tier}
            chosen={offer}
            onChoose={(offer) => setChoice({ key: tier.key, offer })}
          />
          <StoreCheckout offer={offer} onBuy={() => onBuy(offer)} />
        </div>
      ) : (
        noPlans
      )}
    </div>
  )
}

interface PeriodsProps {
  tier: Tier
  /**
   * Has to be one of the tier's own offer objects, since rows are compared with it by identity.
   */
  chosen: StoreOffer
  onChoose: (offer: StoreOffer) => void
}

function Periods({ tier, chosen, onChoose }: PeriodsProps) {
  const texts = useAppLocalizations()
  const group = useId()
  const best = bestValue(tier)
  // If all periods are restricted, the chosen offer is a restricted one, and no row is shown as
  // selected. The index is part of the key because two plans of a tier may share a period.
  return (
    <div className="periods" role="radiogroup" aria-label={texts.storeChooseCycle}>
      <header>
        <h2>{texts.storeChooseCycle}</h2>
        {longerIsCheaper(tier) && <small>{texts.storeLongerCheaper}</small>}
      </header>
      {tier.offers.map((offer, index) => (
        <StorePeriodChoice
          key={`${offer.period} ${index}`}
          group={group}
          offer={offer}
          selected={offer === chosen && !offer.restricted}
          showPlanName={tier.offers.some(
            (other) => other !== offer && other.period === offer.period,
          )}
          bestValue={offer === best}
          onSelected={() => onChoose(offer)}
        />
      ))}
    </div>
  )
}
