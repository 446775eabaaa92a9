/*
 * Loads the service's plans and shows them, an error with a retry, or a waiting sign. A purchase
 * from the list goes through the sign-in, if one is needed, to the payment page. Opening and
 * closing the store also check for an order that was left, and a button in the title bar leads to
 * the orders.
 */
import { useEffect } from 'react'
import { FilledButton } from '../../../kit/controls/button.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { useLoginAction } from '../../account/sign-in/gate.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { Waiting } from '../../elements/waiting.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { currentPageLabelProvider } from '../../state/view/navigation.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { leftOrderProvider } from '../left-order.ts'
import { openStoreOrders } from '../open-store.tsx'
import type { Purchase } from '../payment/flow.ts'
import { StorePaymentPage } from '../payment/page.tsx'
import { platformPlansProvider } from '../plans.ts'
import { PlanList } from './plan-list.tsx'
import './view.css'

/** The store with the service's plans. Guests can see them too, and sign in before they pay. */
export function SimpleStoreView() {
  const texts = useAppLocalizations()
  const { listen, notifier, read } = useContainer()
  const navigator = useNavigator()
  const runLoginAction = useLoginAction()
  const plans = useProvider(platformPlansProvider)
  // Plans are loaded when the store appears and again whenever its tab becomes the current one.
  // What `listen` returns is handed to React, which calls it to stop listening.
  useEffect(() => {
    const reload = () => void notifier(platformPlansProvider).reload()
    reload()
    return listen(currentPageLabelProvider, (label) => label === 'simpleStore' && reload())
  }, [listen, notifier])
  useEffect(() => {
    // On a phone, the store is a page over the tabs, so opening or closing it doesn't change the current tab.
    const check = () => void notifier(leftOrderProvider).check()
    check()
    // Returned as the cleanup, so the same check runs once more when the store closes.
    return check
  }, [notifier])

  // The payment page is pushed inside the login action, so a guest gets there after signing in,
  // with the plan and period picked before.
  const buy = ({ plan, period }: Purchase) =>
    void runLoginAction(() => navigator.push(() => <StorePaymentPage {...{ plan, period }} />))
  const orders = {
    glyph: AppGlyphs.clock,
    tooltip: texts.storeOrders,
    onPressed: () => void openStoreOrders({ read }, navigator),
  }
  // Plans that are there go first: a failed or running reload doesn't take them off the screen. An
  // empty list counts as loaded too, and `PlanList` then says that there are no plans.
  return (
    <Scaffold title={texts.simpleStore} actions={[orders]}>
      <main className="store-view">
        <div className="shelves">
          {plans.value ? (
            <PlanList plans={plans.value} onBuy={buy} />
          ) : plans.status === 'failed' ? (
            <div className="failure">
              <InlineMessage level="error" message={userFacingErrorMessage(plans.error, texts)} />
              <FilledButton onClick={() => void notifier(platformPlansProvider).reload()}>
                {texts.retry}
              </FilledButton>
            </div>
          ) : (
            <Waiting />
          )}
        </div>
      </main>
    </Scaffold>
  )
}
