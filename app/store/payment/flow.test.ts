/*
 * Plays payments against a service that lives in the test, from the first price to the account
 * that has the plan. A test opens a shop, opens one or more flows in it, and lets the service take
 * the payment, activate the plan or misbehave. `service.next` catches the next request to a path,
 * to hold it, to fail it, or to lose its answer after the work was done, so each test fixes the
 * order of events. Orders whose page has closed are followed by leftOrderProvider, which the later
 * tests check directly or through time.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { seedEmail, seedPassword } from '../../../service/accounts.ts'
import { coupons, methods } from '../../../service/store/catalogue.ts'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { appFocusedProvider, appVisibleProvider } from '../../state/global-state.ts'
import { currentPageLabelProvider } from '../../state/view/navigation.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { leftOrderProvider } from '../left-order.ts'
import { openShop } from '../testing/open-shop.ts'
import { canStart, fee, mustStay, paymentCode, paymentUri } from './state.ts'

const texts = currentAppLocalizations.value
/**
 * What a request that was made to fail leaves as the message, in the flow or in the account.
 */
const failed = 'The service has failed.'

/** Changes a record of the played service until the test ends. */
function alter<Thing extends object>(thing: Thing, changes: Partial<Thing>): void {
  // Only the fields that are about to change are remembered, and before they do. The catalogue is
  // shared by the tests, so a change that outlived its test would alter the prices of the next.
  const before = Object.fromEntries(
    Object.keys(changes).map((key) => [key, thing[key as keyof Thing]]),
  )
  onTestFinished(() => void Object.assign(thing, before))
  Object.assign(thing, changes)
}

test('6, 9, 16, 17: an order is placed once, paid at its link, and settled when the account has the plan', async () => {
  const { openPayment, books, account, openLink, pay, activate, tick } = await openShop()
  const flow = await openPayment()
  // The second call is made before the first has finished, as with a double press. One order and
  // one opened link must come of both.
  await Promise.all([flow.start(), flow.start()])
  expect(books.orders).toHaveLength(1)
  expect(openLink.mock.calls).toEqual([[paymentUri(flow.state)]])
  expect(flow.state).toMatchObject({
    stage: 'waiting',
    announced: null,
    order: { handlingAmount: 58 },
  })

  pay()
  // The order has been paid in the meantime, so asking for the link again must reveal the payment
  // instead of opening the link a second time.
  await flow.openPaymentLink()
  expect(openLink).toHaveBeenCalledOnce()
  expect(flow.state).toMatchObject({ stage: 'processing', announced: 'processing' })
  activate()
  tick()
  await expect.poll(() => flow.state.stage).toBe('settled')
  expect(flow.state.announced).toBe('completed')
  expect(account.state.subscription?.name).toBe('Basic')
})

test('1: the latest price counts, and the balance needs no method', async () => {
  const { openPayment, service, books, email, openLink } = await openShop()
  books.credit(email, 1200)
  const flow = await openPayment()
  // The preview for SAVE20 is held back until the one for WELCOME has been answered. When the
  // older answer comes in last, it must not replace the newer price.
  const slow = service.next('POST user/order/preview').hold()
  const first = flow.chooseCoupon('SAVE20')
  await slow.arrived
  await flow.chooseCoupon('WELCOME')
  slow.release()
  await first
  // The plan costs 1500. WELCOME takes off 500, and the balance of 1200 covers the remaining 1000,
  // which leaves 0 to pay.
  expect(flow.state.quote).toMatchObject({
    totalAmount: 0,
    discountAmount: 500,
    balanceAmount: 1000,
  })
  // With nothing left to pay, the order is confirmed at once: no method is bound to it, there is
  // no fee and no link opens.
  await flow.start()
  expect(flow.state).toMatchObject({ paymentConfirmed: true, boundMethodId: null })
  expect(fee(flow.state)).toBe(0)
  expect(openLink).not.toHaveBeenCalled()
})

test('2, 11: an unfinished order blocks, and is replaced only while it is unpaid', async () => {
  const { openPayment, service, books, pay, purchase } = await openShop()
  await (await openPayment()).start()
  const second = await openPayment({ period: 'year' })
  await second.start()
  expect(books.orders).toHaveLength(1)
  // A cancellation that fails leaves the order where it was, still blocking, along with the
  // reason.
  void service.next('POST user/order/cancel').fail()
  await second.replaceBlockingOrder()
  expect(second.state).toMatchObject({ blockingOrder: { status: 'unpaid' }, message: failed })
  // This time the service does cancel, but its answer is lost. The flow has to find out that the
  // order is gone and go on without an error.
  void service.next('POST user/order/cancel').lose()
  await second.replaceBlockingOrder()
  expect(second.state).toMatchObject({ blockingOrder: null, message: null })
  await second.start()
  // The newest order comes first in the books, so the new one is unpaid and the replaced one
  // cancelled. Other tests rely on this when they take `orders[0]`.
  expect(books.orders.map(({ status }) => status)).toEqual(['unpaid', 'cancelled'])

  const third = await openPayment()
  const cancel = vi.spyOn(purchase, 'cancel')
  // The payment arrives after the third page has read the order as unpaid. Replacing must look
  // again before it cancels, and then take up the paid order as its own.
  pay()
  await third.replaceBlockingOrder()
  expect(cancel).not.toHaveBeenCalled()
  expect(third.state).toMatchObject({
    stage: 'processing',
    tradeNo: books.orders[0]?.tradeNo,
    blockingOrder: null,
    message: null,
  })
})

test('3: another price or fee than the person saw is confirmed anew', async () => {
  const { openPayment, books, email } = await openShop()
  books.credit(email, 1500)
  const flow = await openPayment()
  // Each change comes after the flow has shown a price, so the start that follows finds another
  // one, shows it with a message and orders nothing. The balance falls from 1500 to 1000, which
  // leaves 500 of the price of 1500 to pay; then the fee changes as well.
  for (const change of [() => books.credit(email, -500), () => alter(methods[0]!, { fixed: 99 })]) {
    change()
    await flow.start()
    expect(books.orders).toEqual([])
    expect(flow.state.message).toBe(texts.storeQuoteChanged)
  }
  expect(fee(flow.state)).toBe(112)
  // Nothing has changed since the last look, so the same call now places the order, with the total
  // of 500 and the fee of 112 that the person has seen.
  await flow.start()
  expect(books.orders).toMatchObject([{ amounts: { total_amount: 500 }, payment: { fee: 112 } }])
})

test('4: why confirming failed stays, and so does a coupon that has run out', async () => {
  const { openPayment, service } = await openShop()
  const flow = await openPayment()
  await flow.chooseCoupon('WELCOME')
  // The failure hits the preview that the start makes. The price is then loaded again with
  // success, but the message must outlast that, or the person wouldn't learn why nothing was
  // ordered.
  void service.next('POST user/order/preview').fail()
  await flow.start()
  expect(flow.state).toMatchObject({ message: failed, quote: { totalAmount: 1000 } })
  expect(canStart(flow.state)).toBe(true)

  // A coupon that has run out leaves no price at all. Its code stays in the state, so that the
  // person can see what to remove; without it the price is back at 1500.
  alter(coupons[0]!, { isExpired: true })
  await flow.start()
  expect(flow.state).toMatchObject({
    message: 'This coupon has expired.',
    quote: null,
    couponCode: 'WELCOME',
  })
  await flow.chooseCoupon(null)
  expect(flow.state).toMatchObject({ message: null, quote: { totalAmount: 1500 } })
})

test('18: nobody is kept on the page while a price is loaded again after a failure', async () => {
  const { openPayment, service } = await openShop()
  const flow = await openPayment()
  // Two requests to the same path are caught in turn: the first, which confirms, fails, and the
  // second, which loads the price again, is held.
  void service.next('POST user/order/preview').fail()
  const priceAgain = service.next('POST user/order/preview').hold()
  const started = flow.start()
  // The person must stay while an order may be about to be placed. Once the confirmation has
  // failed, the flow merely reads a price, and leaving does no harm.
  expect(mustStay(flow.state)).toBe(true)
  await priceAgain.arrived
  expect(mustStay(flow.state)).toBe(false)
  priceAgain.release()
  await started
})

test('5: an order whose answer was lost is found, and not placed again', async () => {
  const { openPayment, service, books } = await openShop()
  const flow = await openPayment()
  // The order is saved, but the flow never hears of it. `creating` therefore stays true and bars
  // another start until prepare has looked for the order.
  void service.next('POST user/order/save').lose()
  await flow.start()
  expect(flow.state).toMatchObject({ creating: true, message: texts.platformRequestFailed })
  expect(canStart(flow.state)).toBe(false)
  await flow.prepare()
  // The lost order turns up as the one that blocks. It still can't be started from here, so no
  // second one comes about.
  expect(flow.state.blockingOrder?.tradeNo).toBe(books.orders[0]?.tradeNo)
  expect(canStart(flow.state)).toBe(false)
})

test('6, 16: an order that could not be read is read again, and refreshes the account when it is completed', async () => {
  const { openPayment, service, account, pay, activate } = await openShop()
  const first = await openPayment()
  await first.start()
  // The first page is closed before the payment, so the second has to learn everything from the
  // service, and its first attempt fails.
  await first.close()
  pay()
  activate()
  void service.next('GET user/order/detail').fail()
  const flow = await openPayment({ tradeNo: first.state.tradeNo! })
  expect(flow.state).toMatchObject({ quote: null, message: failed })
  await flow.prepare()
  await expect.poll(() => flow.state.stage).toBe('settled')
  expect(account.state.subscription?.name).toBe('Basic')
  // The order was already completed when this page could first read it, so there is no change to
  // announce.
  expect(flow.state.announced).toBe(null)
})

test('7, 8: a checkout that failed is asked for again, with the method that the order is bound to', async () => {
  const { openPayment, purchase, books } = await openShop()
  const flow = await openPayment()
  const [card, wallet] = flow.state.methods!
  // The mocked answer holds a link that the flow doesn't accept. The order exists all the same, so
  // the flow waits for its payment without a checkout.
  vi.spyOn(purchase, 'resume').mockResolvedValueOnce({ type: 1, data: 'alipays://pay' })
  await flow.start()
  expect(flow.state).toMatchObject({
    stage: 'waiting',
    checkout: null,
    message: texts.storePaymentInvalid,
  })
  // This flow has already asked for a checkout with the card, so the choice is refused and the
  // card stays.
  flow.chooseMethod(wallet!)
  expect(flow.state).toMatchObject({ method: card, message: texts.storePaymentMethodLocked })

  const tradeNo = flow.state.tradeNo!
  // The mocked checkout never reached the service, so the order isn't bound there. A page that
  // opens it anew can still pick the wallet, and from then on the order is bound to that.
  const unbound = await openPayment({ tradeNo })
  expect(fee(unbound.state), 'the fee that will be charged').toBe(58)
  unbound.chooseMethod(wallet!)
  await unbound.start()
  expect(paymentCode(unbound.state)).toBe(books.orders[0]?.payment?.code)
  expect((await openPayment({ tradeNo })).state.method).toEqual(wallet)

  // The service no longer offers the wallet that the order is bound to. The flow must not fall
  // back to the card, so there is no method and no start.
  vi.spyOn(purchase, 'paymentMethods').mockResolvedValue([card!])
  const without = await openPayment({ tradeNo })
  expect(without.state).toMatchObject({ method: null, message: texts.storeBoundPaymentUnavailable })
  expect(canStart(without.state)).toBe(false)
})

test('9: a link is given to the person where it can’t be opened, and to nobody after the deadline', async () => {
  const { openPayment, openLink } = await openShop()
  const flow = await openPayment()
  // A link that can't be opened isn't an error of the payment. The flow notes the refusal without
  // a message, so that the page can hand over the link itself.
  openLink.mockRejectedValue(new Error('No desktop'))
  await flow.start()
  expect(flow.state).toMatchObject({ linkRefused: true, message: null })
  // The clock is moved 901 seconds ahead for this one call, because paymentUri looks at the time
  // when it is asked. It is put back before the expectation runs.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 901_000)
  const link = paymentUri(flow.state)
  clock.mockRestore()
  expect(link).toBe(null)
})

test('10, 11: neither a late checkout nor a late cancellation undoes a payment', async () => {
  const { openPayment, service, purchase, openLink, pay, activate } = await openShop()
  const flow = await openPayment()
  // The checkout is held while the order is paid and activated, so the flow settles before the
  // answer to its own start has come.
  const slow = service.next('POST user/order/checkout').hold()
  const starting = flow.start()
  await slow.arrived
  pay()
  activate()
  await flow.checkNow()
  await expect.poll(() => flow.state.stage).toBe('settled')
  // The spies are set up after the order has settled, so they count just what happens from here
  // on: nothing may be cancelled, asked or opened, not even by a timer within the next 200
  // seconds.
  const [cancel, status] = [vi.spyOn(purchase, 'cancel'), vi.spyOn(purchase, 'status')]
  slow.release()
  await starting
  await flow.cancelOrder()
  await flow.checkNow()
  vi.advanceTimersByTime(200_000)
  expect(flow.state).toMatchObject({ stage: 'settled', paymentConfirmed: true, message: null })
  for (const spy of [cancel, status, openLink]) expect(spy).not.toHaveBeenCalled()
})

test('11: an order counts as cancelled when the service says so, and one that was paid meanwhile is not cancelled', async () => {
  const { openPayment, service, purchase, pay } = await openShop()
  const flow = await openPayment()
  await flow.start()
  // A refused cancellation keeps the flow waiting and says why. A lost answer, as below, ends as
  // cancelled, because the service then reports that status.
  void service.next('POST user/order/cancel').fail()
  await flow.cancelOrder()
  expect(flow.state).toMatchObject({ stage: 'waiting', message: failed })
  void service.next('POST user/order/cancel').lose()
  await flow.cancelOrder()
  expect(flow.state).toMatchObject({ stage: 'cancelled', message: null })

  const paid = await openPayment()
  await paid.start()
  // The flow still believes that the order is unpaid. It has to ask for the status before it
  // cancels, and goes over to processing.
  pay()
  const cancel = vi.spyOn(purchase, 'cancel')
  await paid.cancelOrder()
  expect(cancel).not.toHaveBeenCalled()
  expect(paid.state.stage).toBe('processing')
})

test('12, 13, 15: a run ends after 60 polls, and a checkout begins the next', async () => {
  const { openPayment, purchase } = await openShop()
  const first = await openPayment()
  await first.start()
  await first.close()
  // The order is opened on a new page that hasn't asked for a checkout, so its polls form a run of
  // their own.
  const flow = await openPayment({ tradeNo: first.state.tradeNo! })
  const status = vi.spyOn(purchase, 'status').mockResolvedValue('unpaid')
  // The first poll fails and all others answer 'unpaid'. The failed one counts towards the 60, and
  // its message goes away as soon as a later poll succeeds.
  status.mockRejectedValueOnce(new Error('No answer'))
  await vi.advanceTimersByTimeAsync(2000)
  expect(flow.state.message).toBe(texts.storePaymentTimeout)
  await vi.advanceTimersByTimeAsync(200_000)
  expect(status).toHaveBeenCalledTimes(60)
  expect(flow.state).toMatchObject({ stage: 'timedOut', message: null })

  // A new checkout starts the count from zero: 100 seconds later the flow still waits, whereas a
  // run that had gone on from 60 would be over.
  await flow.start()
  await vi.advanceTimersByTimeAsync(100_000)
  expect(flow.state.stage).toBe('waiting')
})

test('12, 13, 14: nothing is polled while hidden, and a return goes on also past an answer that never comes', async () => {
  const { openPayment, service, state, purchase } = await openShop()
  const visible = state.notifier(appVisibleProvider)
  const flow = await openPayment()
  flow.chooseMethod(flow.state.methods![1]!)
  const slow = service.next('POST user/order/checkout').hold()
  const starting = flow.start()
  await slow.arrived
  // The app is hidden while the checkout is still on its way, so the polls would begin while
  // nobody is looking. None may be sent.
  visible.set(false)
  slow.release()
  await starting
  const status = vi.spyOn(purchase, 'status').mockResolvedValue('unpaid')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(status).not.toHaveBeenCalled()

  // The first poll after the return never gets an answer. The next one waits for it, so there is
  // still a single call after 10 seconds.
  status.mockReturnValueOnce(new Promise(() => {}))
  visible.set(true)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(status).toHaveBeenCalledOnce()
  // Hiding and showing the app again gives up on the poll that hangs and begins anew. Three more
  // calls within 4 seconds make it four.
  visible.set(false)
  visible.set(true)
  await vi.advanceTimersByTimeAsync(4000)
  expect(status).toHaveBeenCalledTimes(4)
  expect(flow.state.checking).toBe(false)
})

test('16: a refresh that began before the payment does not count, and one that failed can be tried again', async () => {
  const { openPayment, service, account, pay, activate } = await openShop()
  const flow = await openPayment()
  await flow.start()
  // This refresh of the account was sent before the payment and is answered after it. What it
  // brings may lack the new plan, so the flow has to ask once more, and that request is the one
  // that fails.
  const early = service.next('GET user/getSubscribe').hold()
  void account.refresh()
  await early.arrived
  pay()
  activate()
  await flow.checkNow()
  void service.next('GET user/getSubscribe').fail()
  early.release()
  await expect.poll(() => flow.state.stage).toBe('syncFailed')
  // The payment itself is known by now, so it takes no more than another refresh to settle the
  // order.
  await flow.retrySync()
  expect(flow.state.stage).toBe('settled')
  expect(account.state.subscription?.name).toBe('Basic')
})

test('16: an order that became a credit refreshes the account', async () => {
  const { openPayment, account, books } = await openShop()
  const flow = await openPayment()
  await flow.start()
  const refresh = vi.spyOn(account, 'refresh')
  // An order that became a credit brings no plan of its own, but it does change the account, so a
  // refresh is due here too.
  books.orders[0]!.status = 'credited'
  await flow.checkNow()
  expect(flow.state.stage).toBe('discounted')
  await expect(refresh.mock.results[0]?.value).resolves.toBe(undefined)
})

test.for(['is closed', 'has another session'])('18: a page that %s orders nothing', async (end) => {
  const { openPayment, service, account, email, books } = await openShop()
  const flow = await openPayment()
  // The preview is held in the middle of a start, when the flow is about to order. Whatever ends
  // the page meanwhile must keep the order from being placed.
  const slow = service.next('POST user/order/preview').hold()
  const starting = flow.start()
  await slow.arrived
  // Signing in with the same email still makes a new session, and the flow must not carry its
  // price over to that.
  if (end === 'is closed') await flow.close()
  else await account.login(email, seedPassword)
  slow.release()
  await starting
  expect(books.orders).toEqual([])
  if (end !== 'is closed')
    expect(flow.state).toMatchObject({ stage: 'accountChanged', quote: null, message: null })
})

type Shop = Awaited<ReturnType<typeof openShop>>

const request = { planId: 2n, period: 'month', couponCode: null } as const

/**
 * Sets the given fact to false and then to true, as when somebody leaves the app for a moment.
 * Without the change to false first, there would be no return to notice.
 */
const leaveAndReturn =
  (fact: typeof appVisibleProvider) =>
  ({ state }: Shop) => {
    for (const value of [false, true]) state.notifier(fact).set(value)
  }

const planOf = ({ state }: Shop['account']) => state.subscription?.name

type Move = [string, (shop: Shop) => unknown]

/**
 * Occasions on which an order must be looked at again without waiting for the next poll.
 */
const moves: Move[] = [
  ['returns to the app', leaveAndReturn(appVisibleProvider)],
  ['returns from the window beside it', leaveAndReturn(appFocusedProvider)],
  ['goes to a tab', ({ state }) => state.notifier(currentPageLabelProvider).set('simpleStore')],
]

test.for(moves)('13: who pays after the last poll and %s gets their plan', async ([, moveOn]) => {
  const shop = await openShop()
  const { account, purchase, pay, activate } = shop
  const flow = await shop.openPayment()
  await flow.start()
  // The status is mocked as 'unpaid' until the run has ended. The mock is removed before the
  // payment, so that the look after the move gets the true answer.
  const status = vi.spyOn(purchase, 'status').mockResolvedValue('unpaid')
  await vi.advanceTimersByTimeAsync(200_000)
  status.mockRestore()
  expect(flow.state.stage).toBe('timedOut')
  pay()
  activate()
  moveOn(shop)
  // Checking must have begun by the time the move returns, without any time passing.
  expect(flow.state.checking).toBe(true)
  await expect.poll(() => flow.state.stage).toBe('settled')
  expect(planOf(account)).toBe('Basic')
})

/** Returns the requests for the account's orders that the next tick, or another event, sends. */
function pollsOf({ state, tick }: Shop, happen: () => unknown = tick): string[] {
  // The spy is removed as soon as the event has happened, so only requests that are sent at once
  // are counted. Those for the account itself are filtered out.
  const request = vi.spyOn(state.read(platformApiProvider), 'request')
  happen()
  const paths = request.mock.calls.map(([path]) => path)
  request.mockRestore()
  return paths.filter((path) => path.includes('/order/'))
}

test('19: who pays after the page has closed gets their plan, also past a refresh that fails', async () => {
  const shop = await openShop()
  const { state, service, account, pay, activate } = shop
  const leftOrder = state.notifier(leftOrderProvider)
  const flow = await shop.openPayment()
  await flow.start()
  await flow.close()
  await leftOrder.check()
  // The page is gone, so the poll reads the list of orders to follow the one that was left.
  expect(pollsOf(shop)).toEqual(['user/order/fetch'])
  pay()
  activate()
  // The order is found to be completed, but the account can't be refreshed. The order must
  // therefore stay in view, as the next poll shows, until the plan has arrived.
  void service.next('GET user/getSubscribe').fail()
  await leftOrder.check()
  expect(account.state.message).toBe(failed)
  expect(pollsOf(shop)).toEqual(['user/order/fetch'])
  await expect.poll(() => planOf(account)).toBe('Basic')
})

test.for<Move>([
  ...moves,
  ['is about to buy again', ({ openPayment }) => openPayment()],
  ['just waits', ({ account, tick }) => expect.poll(() => (tick(), planOf(account))).toBe('Basic')],
])('19: who has left before the activation and %s gets their plan', async ([, moveOn]) => {
  const shop = await openShop()
  const { service, account, pay, activate } = shop
  const flow = await shop.openPayment()
  await flow.start()
  pay()
  // The read that follows the closing is sent before the activation and let through after it. If
  // it comes too early to see the plan, the move has to bring another look.
  const tooEarly = service.next('GET user/order/fetch').hold()
  await flow.close()
  await tooEarly.arrived
  activate()
  tooEarly.release()
  await moveOn(shop)
  await expect
    .poll(() => account.state)
    .toMatchObject({ subscription: { name: 'Basic' }, step: null })
})

test('19: who closes the page after the refresh has failed still gets their plan', async () => {
  const { openPayment, state, service, account, pay, activate } = await openShop()
  const flow = await openPayment()
  await flow.start()
  pay()
  activate()
  // The flow has seen the payment but not the new plan when its page closes. The order may not
  // count as done then: the next check has to refresh the account.
  void service.next('GET user/getSubscribe').fail()
  await flow.checkNow()
  await expect.poll(() => flow.state.stage).toBe('syncFailed')
  await flow.close()
  await state.notifier(leftOrderProvider).check()
  expect(planOf(account)).toBe('Basic')
})

test('19: an order that blocked is followed too, also past a refresh that fails', async () => {
  const shop = await openShop()
  const { purchase, service, account, pay, activate } = shop
  // The order is placed without a flow, so the page meets it as one that blocks and never had it
  // as its own.
  await purchase.create(request, await purchase.preview(request))
  const blocked = await shop.openPayment()
  pay()
  activate()
  void service.next('GET user/getSubscribe').fail()
  // The first prepare finds the order paid, but the refresh fails. The second has to try that
  // again, although the order itself is no news any more.
  await blocked.prepare()
  await expect.poll(() => account.state.message).toBe(failed)
  await blocked.prepare()
  await expect
    .poll(() => account.state)
    .toMatchObject({ subscription: { name: 'Basic' }, step: null })
})

test.for(['before', 'after'])(
  '20: what is paid %s a restart has read the orders arrives',
  async (moment) => {
    const { openPayment, pay, activate, restart } = await openShop()
    await (await openPayment()).start()
    // The restart yields a new state that knows nothing of the order. It has to learn of it from
    // the service, whether it first reads the orders before or after the payment.
    const { state, account } = await restart()
    const leftOrder = state.notifier(leftOrderProvider)
    if (moment === 'after') await leftOrder.check()
    pay()
    activate()
    await leftOrder.check()
    expect(account.state).toMatchObject({ subscription: { name: 'Basic' }, step: null })
  },
)

test('20: a plan that was bought on another device arrives once, when the orders are read', async () => {
  const shop = await openShop()
  const { state, service, account, email, books, purchase } = shop
  const leftOrder = state.notifier(leftOrderProvider)
  // The first check records which orders there are. What turns up later can then be recognized as
  // new.
  await leftOrder.check()
  const goTo = (page: 'simpleStore' | 'simpleMe') => () =>
    state.notifier(currentPageLabelProvider).set(page)
  // Going to the store and coming back to the app read the orders; going to the other page
  // doesn't. A check after each read lets it finish, so that the next event can send its own.
  expect(pollsOf(shop, goTo('simpleStore'))).toEqual(['user/order/fetch'])
  await leftOrder.check()
  expect(pollsOf(shop, goTo('simpleMe'))).toEqual([])
  expect(pollsOf(shop, () => leaveAndReturn(appVisibleProvider)(shop))).toEqual([
    'user/order/fetch',
  ])
  await leftOrder.check()

  const refresh = vi.spyOn(account, 'refreshAnew')
  // The plan must arrive whoever reads the orders: first the check of the left order, then a plain
  // request for the list, as the page of orders makes it.
  for (const [plan_id, name, read] of [
    [2, 'Basic', () => leftOrder.check()],
    [1, 'Premium', () => purchase.orders()],
  ] as const) {
    books.sell(service.accounts.get(email), { plan_id, period: 'month_price' })
    await read()
    expect(refresh).toHaveBeenCalledOnce()
    await refresh.mock.results[0]?.value
    expect(planOf(account)).toBe(name)
    // The order is known by now, so a further check must not refresh the account a second time.
    await leftOrder.check()
    expect(refresh).toHaveBeenCalledOnce()
    refresh.mockClear()
  }
})

test.for<Move>([
  ['opens the page', () => {}],
  ['returns to the price', leaveAndReturn(appVisibleProvider)],
  ['confirms the price', () => {}],
])(
  '21: who has bought on another device and %s is not sold a second plan',
  async ([way, moveOn]) => {
    const shop = await openShop()
    const { state, service, account, email, books } = shop
    await state.notifier(leftOrderProvider).check()
    // For the first way the page must open after the purchase elsewhere, so it isn't opened yet.
    // In the other two it already shows a price when that purchase happens.
    const open = way === 'opens the page' ? undefined : await shop.openPayment()
    books.sell(service.accounts.get(email), { plan_id: 1, period: 'month_price' })
    await moveOn(shop)
    const flow = open ?? (await shop.openPayment())
    if (way === 'confirms the price') await flow.start()
    await expect.poll(() => planOf(account)).toBe('Premium')
    // The flow takes up the order from the other device instead of offering its own, so the books
    // still hold a single order in the end.
    expect(flow.state).toMatchObject({ tradeNo: books.orders[0]?.tradeNo, message: null })
    await expect.poll(() => flow.state.stage).toBe('settled')
    expect(books.orders).toHaveLength(1)
  },
)

test('21: who pays the order that blocked is not sold another', async () => {
  const { openPayment, books, pay, activate } = await openShop()
  await (await openPayment()).start()
  const blocked = await openPayment({ period: 'year' })
  // The same order is opened on a second page, and paid and settled there, while the first still
  // shows it as blocking.
  const existing = await openPayment({ tradeNo: books.orders[0]!.tradeNo })
  pay()
  activate()
  await existing.checkNow()
  await expect.poll(() => existing.state.stage).toBe('settled')
  // Preparing again must recognize the order as paid and take it over. If it merely saw that
  // nothing blocks any more, it would offer a second plan.
  await blocked.prepare()
  expect(blocked.state).toMatchObject({ tradeNo: existing.state.tradeNo, blockingOrder: null })
})

test('19, 20: an unpaid order of an earlier session is polled until a page takes it up, and for its own account', async () => {
  const shop = await openShop()
  const { openPayment, state, account, email } = shop
  const first = await openPayment()
  await first.start()
  // Signing in starts a new session, even for the same email, and the check then reads the orders
  // of whoever is signed in.
  const signInAs = async (email: string) => {
    await account.login(email, seedPassword)
    await state.notifier(leftOrderProvider).check()
  }
  await signInAs(email)
  expect(pollsOf(shop)).toEqual(['user/order/fetch'])
  await openPayment({ tradeNo: first.state.tradeNo! })
  // The open page polls its own order, so the list isn't read as well. After the next sign-in that
  // page belongs to a former session, and the list is read again.
  expect(pollsOf(shop)).toEqual(['user/order/check'])
  await signInAs(email)
  expect(pollsOf(shop)).toEqual(['user/order/fetch'])
  // Another account has no part in the order, so nothing is polled for it.
  await signInAs(seedEmail('free'))
  expect(pollsOf(shop)).toEqual([])
})
