/*
 * Checks when a plan that has reached its end stops counting, with the service's clock moved by
 * hand. A shared setup signs in, connects and saves a domain route, and notes the connection's
 * state at each change of the routes. The tests then pass the plan's end and let the minute timer
 * of the active plan run, which asks the service again while the connection is on.
 */
import { expect, test, vi } from 'vitest'
import { hour } from '../../../service/clock.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { domainRoutingPatchProvider } from '../../connection/account-answers.ts'
import { domainRoutingProvider } from '../../options/domain-routing/routes.ts'
import { isStartProvider } from '../../state/connection.ts'
import { openMachine, password, register } from '../testing/open-app.ts'
import { canConnectProvider } from './active-plan.ts'
import { simpleAccountProvider } from './presentation.ts'

const ann = 'ann@home.test'

/** An app with a connection, a domain route and a plan that ends in an hour. */
async function openUntilEnd() {
  // Only the timeouts are fake. They also advance with real time, so that waiting on them during
  // the setup doesn't hang.
  fakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const machine = await openMachine()
  const theirs = register(machine.service, ann)
  const { state, account, setup } = await machine.open()
  await account.login(ann, password)
  await state.notifier(domainRoutingProvider).save(ann, new Map([['shop.test', 'proxy']]))
  await setup.applyProfile()
  expect(await setup.setRunning(true)).toBe(true)
  /** For each change of the routes, whether the connection was on. */
  const changes: boolean[] = []
  // Reads the connection at the moment of the change, which shows the order of the two: false
  // means that the connection was already off when the routes changed.
  state.listen(domainRoutingPatchProvider, () => changes.push(state.read(isStartProvider)))
  const endPlan = async () => {
    machine.service.clock.advance(hour)
    // Each answer updates the service's clock.
    await account.ask(account.state.session!, (api) => api.request('client/health', () => {}))
  }
  const passMinute = () => vi.advanceTimersByTimeAsync(60_000)
  /** Lets minutes pass until the value is right. On a busy machine, an answer may miss the minute of its request. */
  const laterOn = <Value>(value: () => Value) =>
    expect.poll(async () => {
      await passMinute()
      return value()
    })
  const isOn = () => state.read(isStartProvider)
  return { ...machine, theirs, state, account, setup, changes, endPlan, passMinute, laterOn, isOn }
}

test('the routes of a connection go on until the service says that the plan is over, and end with it', async () => {
  const { state, service, changes, endPlan, passMinute, laterOn, isOn } = await openUntilEnd()
  await endPlan()
  // The minute's check asks for the subscription, and this request fails. A failure confirms
  // nothing, so the plan stays paid and the routes stay as they are.
  const failed = service.next('GET user/getSubscribe').fail()
  await passMinute()
  await failed
  expect([isOn(), changes, state.read(simpleAccountProvider).status]).toEqual([true, [], 'paid'])
  await laterOn(() => state.read(simpleAccountProvider).status).toBe('expired')
  // A single false: the routes changed once, and only after the connection had ended.
  expect([isOn(), changes]).toEqual([false, [false]])
})

test('a plan that somebody has renewed ends nothing', async () => {
  const { account, theirs, changes, endPlan, laterOn, isOn } = await openUntilEnd()
  // Renews the plan at the service only. The app still holds the old end until it asks again.
  theirs.plan.expiresAt += 24 * hour
  const { subscription } = account.state
  await endPlan()
  // Compares by identity, so it waits for a new answer even if its content were the same.
  await laterOn(() => account.state.subscription).not.toBe(subscription)
  expect([isOn(), changes]).toEqual([true, []])
})

test('a connection that the person ends after the end of the plan can’t be started again', async () => {
  const { state, setup, endPlan } = await openUntilEnd()
  await endPlan()
  expect(state.read(canConnectProvider)).toBe(true)
  // The active plan listens to the connection and ends as soon as it is off, without waiting for
  // the next minute.
  await setup.setRunning(false)
  expect(state.read(canConnectProvider)).toBe(false)
})

test('one answer with a wrong date ends nothing', async () => {
  const { account, service, changes, isOn } = await openUntilEnd()
  const { arrived, release } = service.next('GET user/getSubscribe').hold()
  // The plan has one hour left, so three hours ahead is well past its end. The clock is back
  // before the held answer is released.
  service.clock.advance(3 * hour)
  const refreshed = account.refresh()
  await arrived
  service.clock.advance(-3 * hour)
  release()
  await refreshed
  expect([isOn(), changes]).toEqual([true, []])
})

test('a start with a wrong clock goes by the service’s time from its first answer on', async () => {
  const { service, open } = await openMachine()
  register(service, ann)
  const { account } = await open()
  await account.login(ann, password)
  // The turns add up: the first goes eight hours ahead, past the plan's end, and the second
  // returns to the starting time, where the same plan is paid again.
  for (const [turned, status] of [
    [8 * hour, 'expired'],
    [-8 * hour, 'paid'],
  ] as const) {
    service.clock.advance(turned)
    const { state } = await open()
    expect(state.read(simpleAccountProvider).status).toBe(status)
  }
})
