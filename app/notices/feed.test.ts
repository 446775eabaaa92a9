/*
 * Tests the feed of notices against a simulated service: marks, fetches, pop-ups and system
 * notifications. Most tests open an app through `openFeed`, then hold, fail or lose single
 * requests to force an order of events that would otherwise depend on timing. What is expected is
 * read from the feed's state, or from a spy in place of the system's notifications.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { seedEmail, seedPassword } from '../../service/accounts.ts'
import { Refusal } from '../../service/programme.ts'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import { openAs } from '../account/testing/open-app.ts'
import { appVisibleProvider } from '../state/global-state.ts'
import { appSettingProvider } from '../state/settings.ts'
import { backgroundChecksProvider } from './background-checks.ts'
import { platformNotificationsProvider } from './feed.ts'
import type { PlatformNotificationTrigger } from './item.ts'
import { localNotificationService } from './local-notifications.ts'

const fetching = 'GET user/notification/fetch'

/**
 * Opens an app, for a guest if no name is given, and waits for a first fetch so that tests start
 * with a filled list.
 */
async function openFeed(name?: string) {
  const app = await openAs(name)
  const feed = () => app.state.notifier(platformNotificationsProvider)
  await feed().refresh()
  // An empty array adds nothing in `flatMap`, so this filters and maps in one step.
  const unread = () => feed().state.items.flatMap(({ id, read }) => (read ? [] : id))
  return { ...app, feed, unread }
}

test('a guest’s marks stay on the machine, and are not those of an account', async () => {
  const { feed, unread, open } = await openFeed()
  const [first = '', ...others] = unread()
  await feed().markRead(first)
  expect(feed().state.unreadCount).toBe(others.length)

  // A second app finds the guest's mark again, so it was stored and not just kept in the state of
  // the first.
  const { state, account } = await open()
  const fresh = async () => {
    await state.notifier(platformNotificationsProvider).refresh()
    return state.read(platformNotificationsProvider)
  }
  expect((await fresh()).unreadCount).toBe(others.length)
  await account.login(seedEmail('demo'), seedPassword)
  // The same notice is unread for the account, because marks stored for guests are applied only
  // without a session.
  expect((await fresh()).items[0]).toMatchObject({ id: first, read: false })
})

test('a refused mark changes nothing, a double one counts once, and an older fetch undoes none', async () => {
  const { service, feed, unread } = await openFeed('demo')
  const [first = '', ...others] = unread()
  // Only the next request fails, so the same mark can succeed below.
  void service.next('POST user/notification/read').fail()
  await feed().markRead(first)
  expect(unread()).toContain(first)

  // Both calls of `markRead` find the notice unread, as a mark shows only after the service has
  // answered. The second finds nothing newly read, so of 3 unread notices 2 are left, not 1.
  for (const [mark, left] of [
    [() => Promise.all([feed().markRead(first), feed().markRead(first)]), others],
    [() => feed().markAllRead(), []],
  ] as const) {
    // The fetch starts before the mark and ends after it, so the feed has to apply the mark again
    // to the answer.
    const stale = service.next(fetching).hold()
    const fetched = feed().refresh()
    await stale.arrived
    await mark()
    stale.release()
    await fetched
    expect([unread(), feed().state.unreadCount]).toEqual([left, left.length])
    // A fetch started after the mark shows that the service has stored it too.
    await feed().refresh()
    expect(unread()).toEqual(left)
  }
})

test('a failed fetch keeps the list, but nothing of an account outlasts its sign-out', async () => {
  const { service, account, feed, unread } = await openFeed('demo')
  const all = unread()
  void service.next(fetching).fail(new Refusal(400, 'NO', 'Not now.'))
  await feed().refresh()
  expect([unread(), feed().state.error]).toEqual([all, 'Not now.'])

  const lateMark = service.next('POST user/notification/read-all').hold()
  const marked = feed().markAllRead()
  await lateMark.arrived
  // Signing out starts a fetch for the guest by itself. Holding it makes the cleared list
  // observable before new notices fill it.
  const forGuest = service.next('GET guest/notification/fetch').hold()
  await account.logout()
  expect(feed().state).toMatchObject({ items: [], unreadCount: 0 })
  await forGuest.arrived
  forGuest.release()
  await feed().refresh()
  // The answer to the account's mark comes when the guest's notices are already listed, and must
  // leave all of them unread.
  lateMark.release()
  await marked
  // Without this check, an empty list would pass the next one.
  expect(feed().state.unreadCount).toBeGreaterThan(0)
  expect(unread()).toHaveLength(feed().state.items.length)
})

test('pop-ups come by priority and as often as they ask, a required one until it is acknowledged', async () => {
  const { service, feed } = await openFeed('popups')
  const show = async (trigger: PlatformNotificationTrigger) => {
    const item = await feed().nextPopup(trigger)
    if (item) await feed().markPopupShown(item)
    return item?.title
  }
  // The calls run one after the other, so each sees what the one before has marked as shown.
  const thrice = async (trigger: PlatformNotificationTrigger) => [
    await show(trigger),
    await show(trigger),
    await show(trigger),
  ]
  expect(await thrice('launch')).toEqual(['Shown once', 'Shown daily', undefined])
  expect(await thrice('connect')).toEqual(Array(3).fill('Shown every time'))

  // The request is repeated at the next origin.
  void service.next(fetching).lose()
  expect(await show('launch')).toBeUndefined()

  // 25 hours are more than a day, so the daily pop-up is due again, while the one shown once stays
  // away. Only `Date` is faked, so timers run on as usual.
  fakeTimers({ toFake: ['Date'], now: Date.now() + 25 * 3600_000 })
  expect(await thrice('launch')).toEqual(['Shown daily', undefined, undefined])

  expect(await thrice('login')).toEqual(Array(3).fill('Our terms have changed'))
  // Having been shown at login without being acknowledged, the notice is now also due at launch,
  // where nothing was left before.
  const required = (await feed().nextPopup('launch'))!
  expect(required.title).toBe('Our terms have changed')
  expect(await feed().acknowledge(required)).toBe(true)
  expect([await show('login'), await show('launch')]).toEqual([undefined, undefined])
})

test('a pop-up comes once for an account, also when its plan can’t be loaded at one of the launches', async () => {
  const { service, state, account, open, signIn } = await openAs()
  const failToLoadPlan = () =>
    void service.next('GET user/getSubscribe').fail(new Refusal(400, 'NO', 'Not now.'))
  // Uses the first app unless the state of another is passed, as for the later launch below.
  const show = async ({ notifier } = state) => {
    const feed = notifier(platformNotificationsProvider)
    const item = await feed.nextPopup('launch')
    if (item) await feed.markPopupShown(item)
    return item?.title
  }
  failToLoadPlan()
  await signIn('popups')
  // The plan is missing, yet the pop-up comes and is remembered for this account.
  expect([account.state.subscription, await show()]).toEqual([null, 'Shown once'])
  await account.refresh()
  // With the plan loaded, 'Shown once' must not return, so the next one in line comes.
  expect([account.state.subscription?.email, await show()]).toEqual([
    seedEmail('popups'),
    'Shown daily',
  ])
  failToLoadPlan()
  const later = await open()
  // Both pop-ups were shown by the first app, so a later launch has none left, though its plan is
  // missing again.
  expect([later.account.state.subscription, await show(later.state)]).toEqual([null, undefined])
})

test('of what arrives while the app is hidden the system tells the three oldest', async () => {
  const { service, state, feed } = await openFeed('demo')
  const posted: string[] = []
  const show = vi.spyOn(localNotificationService, 'show')
  show.mockImplementation(({ title }) => void posted.push(title))
  const visible = state.notifier(appVisibleProvider)
  // Publishes the notices at different times, starts a fetch while the app is visible and hides it
  // before the answer comes. The feed checks the visibility only after the answer, so it treats
  // these notices as arriving in a hidden app.
  const hideWhileFetching = async (...titles: string[]) => {
    for (const title of titles) {
      service.clock.advance(5)
      await service.act('publishNotice', { title })
    }
    visible.set(true)
    const fetched = feed().refresh()
    visible.set(false)
    await fetched
  }
  // System notifications are still off, so this one isn't told, and as it was fetched already, it
  // isn't made up for later either.
  await hideWhileFetching('Unwanted')
  state
    .notifier(appSettingProvider)
    .update((setting) => ({ ...setting, showSystemNotifications: true }))
  await hideWhileFetching('1', '2', '3', '4', '5')
  // Another fetch without new notices shows that '4' and '5' are left out for good, not just put
  // off.
  await hideWhileFetching()
  expect(posted).toEqual(['1', '2', '3'])
})

test('a hidden app asks for notices every 15 minutes, but only to tell of them', async () => {
  const { service, state, feed } = await openFeed('demo')
  const show = vi.spyOn(localNotificationService, 'show')
  // Only intervals are faked, so the simulated requests can still finish by themselves.
  fakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  // The provider isn't kept alive, so the checks need a listener for as long as the test runs.
  onTestFinished(state.listen(backgroundChecksProvider, () => {}))
  const asksAfterQuarter = async (title: string) => {
    // The service's clock counts seconds and the timers milliseconds, so both move on by 15
    // minutes.
    service.clock.advance(900)
    await service.act('publishNotice', { title })
    vi.advanceTimersByTime(900_000)
    // `loading` is read right after the beat, before an answer can arrive, so it tells whether the
    // beat has started a fetch.
    return feed().state.loading
  }
  state.notifier(appVisibleProvider).set(false)
  expect(await asksAfterQuarter('Early')).toBe(false)
  state
    .notifier(appSettingProvider)
    .update((setting) => ({ ...setting, showSystemNotifications: true }))
  expect(await asksAfterQuarter('Late')).toBe(true)
  // Joins the fetch that the beat has started and waits for its end.
  await feed().refresh()
  // 'Early' is told as well: unlike a notice fetched while notifications were off, it had not
  // reached the feed before.
  expect(show.mock.calls.map(([{ title }]) => title)).toEqual(['Early', 'Late'])
})
