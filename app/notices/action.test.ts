/*
 * Checks which web addresses count as an action that can be run, and that a sign-in link fetched
 * for one account isn't opened once another has signed in.
 */
import { expect, test, vi } from 'vitest'
import { openAs } from '../account/testing/open-app.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { hasNotificationAction, runNotificationAction } from './action.ts'
import { PlatformNotificationItem } from './item.ts'

const noticeWith = (action: Record<string, string>) =>
  PlatformNotificationItem.fromJson({ id: 'a', title: 'A', action })

// The last address has a name before the `@`, so it leads to another host than the one it seems to
// name.
test.each([
  ['https://torvane.example/news?a b', true],
  ['http://torvane.example/', false],
  ['https://', false],
  ['https://bank.test@evil.test/', false],
])('whether a notice leads to %s: %s', (url, leads) => {
  expect(hasNotificationAction(noticeWith({ type: 'url', url }))).toBe(leads)
})

test('a link that signs in the former account is not opened for the next', async () => {
  const { state, service, account, signIn } = await openAs('demo')
  state.listen(dialogsProvider, () => {}) // Without a listener, the provider would be disposed, and the spy lost.
  const openUrl = vi.spyOn(state.read(dialogsProvider), 'openUrl').mockResolvedValue()
  const follow = () => runNotificationAction(state, noticeWith({ type: 'web', route: 'traffic' }))
  const { arrived, release } = service.next('POST user/getQuickLoginUrl').hold()
  const followed = follow()
  // Only once the request has arrived is it certain that the former session was read before the
  // sign-out.
  await arrived
  await account.logout()
  await signIn('free')
  release()
  await followed
  expect(openUrl).not.toHaveBeenCalled()
  // This time the session stays the same, so the link opens.
  await follow()
  expect(openUrl).toHaveBeenCalledOnce()
})
