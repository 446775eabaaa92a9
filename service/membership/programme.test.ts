/*
 * Checks what the seeded accounts get to see of their plan: open lines, places for devices, and
 * traffic resets. Each test starts its own service, signs in by account name and asks through the
 * function this returns; time passes only by `clock.advance`.
 */
import { expect, test } from 'vitest'
import { day } from '../clock.ts'
import { testService } from '../testing/test-service.ts'

test.each([
  // account, status, is_free, open lines, the plans that unlock the others
  ['demo', 'active', false, 16, ['Ultimate']],
  ['free', 'active', true, 4, ['Basic', 'Premium', 'Ultimate']],
  ['expired', 'expired', false, 0, ['Basic', 'Premium', 'Ultimate']],
  ['exhausted', 'exhausted', false, 0, ['Basic', 'Premium', 'Ultimate']],
  ['noplan', 'no_subscription', undefined, 0, ['Basic', 'Premium', 'Ultimate']],
  ['unlimited', 'active', false, 20, []],
])('the lines follow the account %s', async (name, status, isFree, open, unlocking) => {
  const ask = (await testService()).signIn(name)
  expect((await ask('GET user/getSubscribe')).data.is_free).toBe(isFree)
  const catalog = (await ask('GET user/app/catalog')).data
  // An open line has `unlock: null`, which becomes an empty list and vanishes. For "demo", 20
  // lines less 4 locks leave 16.
  const locks: { plan_name: string }[] = catalog.lines.flatMap((line: any) => line.unlock ?? [])
  expect([catalog.status, catalog.lines.length - locks.length]).toEqual([status, open])
  expect([...new Set(locks.map((lock) => lock.plan_name))].sort()).toEqual(unlocking)
  expect((await ask('GET user/app/subscribe')).status).toBe(open > 0 ? 200 : 403)
})

test('only a plan with a limit runs out of places', async () => {
  const { signIn } = await testService()
  // The seed has already filled the device limit of this account.
  expect(() => signIn('full')).toThrow('Too many devices')
  const { data } = await signIn('unlimited')('GET user/devices')
  // Five seeded devices and this sign-in make six.
  expect(data).toMatchObject({ unlimited: true, used: 6, remaining: null })
})

test('traffic is reset at the time that was told, for as long as the plan lasts', async () => {
  const { signIn, clock, accounts } = await testService()
  const [free, exhausted] = [signIn('free'), signIn('exhausted')]
  const planOf = async (ask: typeof free) => (await ask('GET user/getSubscribe')).data
  const { next_reset_at: first } = await planOf(free)
  // Lands exactly on the reset, which counts as due.
  clock.advance(first - clock.now())
  expect(await planOf(free)).toMatchObject({ d: 0, next_reset_at: first + day })
  expect((await planOf(exhausted)).d).toBeGreaterThan(0)

  clock.advance(61 * day)
  // The reset at `first + 61 * day` is due too, so the next is a day later.
  expect(await planOf(free)).toMatchObject({ next_reset_at: first + 62 * day })
  expect((await planOf(exhausted)).d).toBe(0)
  expect(await planOf(exhausted), 'it ends first').not.toHaveProperty('next_reset_at')
  // This plan ended before the service began, so nothing resets it.
  expect(accounts.get('expired@torvane.example').plan?.used).toBeGreaterThan(0)
})
