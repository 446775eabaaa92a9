import { vi } from 'vitest'
import { seedEmail } from '../../../service/accounts.ts'
import { storeProgramme } from '../../../service/store/programme.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { openAs } from '../../account/testing/open-app.ts'
import { type Purchase, paymentFlowProvider } from '../payment/flow.ts'
import { platformPlansProvider } from '../plans.ts'
import { platformPurchaseProvider } from '../purchase.ts'

/** The app at the played service, signed in as one of its accounts. Polls wait for `tick`. */
export async function openShop(name = 'noplan') {
  const { service, state, device, account, open } = await openAs(name)
  const email = seedEmail(name)
  const [basic] = await state.ready(platformPlansProvider)
  const openLink = vi.spyOn(device.links, 'open').mockResolvedValue()
  fakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const { books } = service.use(storeProgramme)
  // Without those that the service begins with.
  books.orders.length = 0

  /** Opens a payment page, for a month of the cheapest plan unless told otherwise, and waits until it has loaded. */
  const openPayment = async (wanted: Partial<Purchase> = {}) => {
    const provider = paymentFlowProvider({ plan: basic!, period: 'month', ...wanted })
    const loaded = Promise.withResolvers<void>()
    const stop = state.listen(provider, ({ loading }) => loading || loaded.resolve())
    const flow = state.notifier(provider)
    await loaded.promise
    // What nobody listens to goes at the end of the turn.
    const close = () => new Promise((resolve) => setTimeout(resolve, 0, stop()))
    return Object.assign(flow, { close })
  }
  return {
    service,
    state,
    account,
    restart: open,
    email,
    books,
    openLink,
    openPayment,
    purchase: state.notifier(platformPurchaseProvider),
    /** Pays the newest order, which stays activating until `activate`. */
    pay: () => books.pay(books.orders[0]!, 3600),
    activate: () => books.activate(books.orders[0]!),
    tick: () => vi.advanceTimersByTime(2000),
  }
}
