/*
 * Opens a shop through `openShop` and checks what the plan notifier and the purchase operations
 * send, keep and refuse. The first test spies on `send` to list the plan requests. The second
 * compares lists with `toBe`, so that a cached list differs from one loaded again.
 */
import { expect, test, vi } from 'vitest'
import { platformApiProvider } from '../platform/api-provider.ts'
import { platformPlansProvider } from './plans.ts'
import { openShop } from './testing/open-shop.ts'

test('the plans are those of whoever is signed in; reloads share a request, and a failed one takes nothing away', async () => {
  const { state, service, account } = await openShop()
  const send = vi.spyOn(state.read(platformApiProvider), 'send')
  const asked = () => send.mock.calls.map(([path]) => path).filter((path) => path.includes('plan/'))
  const plans = () => state.notifier(platformPlansProvider)
  void service.next('GET user/plan/fetch').fail()
  await Promise.all([plans().reload(), plans().reload()])
  await account.refresh()
  // The failed request stands alone: the second reload joined it, and refreshing the account sent
  // none.
  expect(asked()).toEqual(['user/plan/fetch'])
  expect(plans().state.status).toBe('ready')
  expect(plans().value?.[1]?.purchaseRestrictions.has('twoYear')).toBe(true)

  await account.logout()
  await state.ready(platformPlansProvider)
  expect(asked()).toEqual(['user/plan/fetch', 'guest/plan/fetch'])
  expect(plans().value?.[1]?.purchaseRestrictions.size).toBe(0)
})

test('payment methods are kept for five minutes; no order goes out beside another, nor for a guest', async () => {
  const { purchase, account, pay } = await openShop()
  const methods = await purchase.paymentMethods()
  expect(await purchase.paymentMethods()).toBe(methods)
  // 301 seconds is just past the limit of 300,000 ms. The mock can go right after the call, since
  // `paymentMethods` checks the age before its first await.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 301_000)
  const later = purchase.paymentMethods()
  clock.mockRestore()
  expect(await later).not.toBe(methods)

  const request = { planId: 2n, period: 'month', couponCode: null } as const
  const quote = await purchase.preview(request)
  await purchase.create(request, quote)
  pay()
  // Unpaid and activating orders both count as unfinished, so `pay()` doesn't make room for a
  // second one.
  await expect(purchase.create(request, quote)).rejects.toThrow(
    'Continue or cancel your unfinished order',
  )
  await account.logout()
  await expect(purchase.paymentMethods()).rejects.toThrow('Sign in to sync your plan.')
})
