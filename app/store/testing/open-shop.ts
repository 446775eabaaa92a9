import { vi } from 'vitest'
import { seedEmail } from '../../../service/accounts.ts'
import { storeProgramme } from '../../../service/store/programme.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { openAs } from '../../account/testing/open-app.ts'
import { type Purchase, paymentFlowProvider } from '../payment/flow.ts'
import { platformPlansProvider } from '../plans.ts'
import { platformPurchaseProvider } from '../purchase.ts'

/** Opens the app with the played service, signed in as one of its accounts. Polls wait for `tick`. */
export async function openShop(name = 'noplan') {
  const { service, state, device, account, open } = await openAs(name)
  const email = seedEmail(name)
  const [basic] = await state.ready(platformPlansProvider)
  const openLink = vi.spyOn(device.links, 'open').mockResolvedValue()
  fakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const { books } = service.use(storeProgramme)
  // Removes the orders that the played service starts with.
  books.orders.length = 0

  /** Opens a payment page and waits until it has loaded. By default, it is for one month of the cheapest plan. */
  const openPayment = async (wanted: Partial<Purchase> = {}) => {
    const provider = paymentFlowProvider({ plan: basic!, period: 'month', ...wanted })
    const loaded = Promise.withResolvers<void>()
    const stop = state.listen(provider, ({ loading }) => loading || loaded.resolve())
    const flow = state.notifier(provider)
    await loaded.promise
    // Values without listeners are disposed at the end of the turn.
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
    /** Pays the newest order. Its status is "activating" until `activate` is called. */
    pay: () => books.pay(books.orders[0]!, 3600),
    activate: () => books.activate(books.orders[0]!),
    tick: () => vi.advanceTimersByTime(2000),
  }
}
