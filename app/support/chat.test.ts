/*
 * Checks that the support chat and the tickets stay tied to the session they were asked for. The
 * tests use `hold` to keep back an answer of the played service, wait for `arrived`, change
 * something, and then `release` the answer. That makes the order of the race certain.
 */
import { expect, test, vi } from 'vitest'
import { openMachine, password, register } from '../account/testing/open-app.ts'
import { supportChatProvider } from './chat.ts'
import { openTickets } from './tickets.ts'

async function signedIn() {
  const { service, open } = await openMachine()
  const app = await open()
  await app.account.login(register(service, 'ann@home.test').email, password)
  return { service, ...app }
}

test('a chat ends with its session, and no late answer brings it back', async () => {
  const { service, state, account } = await signedIn()
  // The provider isn't kept alive without listeners, so this empty one keeps the same chat in
  // place for the whole test.
  state.listen(supportChatProvider, () => {})
  const chat = state.notifier(supportChatProvider)
  await expect
    .poll(() => chat.state)
    .toMatchObject({ html: expect.stringContaining('Your questions') })

  // The chat is already showing a page, so this is a second request. Signing out must wait until
  // it has arrived, or the answer wouldn't be a late one.
  const late = service.next('POST user/support/session').hold()
  const preparing = chat.prepare()
  await late.arrived
  await account.logout()
  expect(chat.state).toEqual({ status: 'failed' })
  late.release()
  await preparing
  expect(chat.state).toEqual({ status: 'failed' })

  // The second call aborts the first, whose promise still fulfils, and the page of the second
  // remains. Signing in afterwards changes the session too, so that page is dropped as well.
  await Promise.all([chat.prepare(), chat.prepare()])
  expect(chat.state).toMatchObject({ html: expect.stringContaining('Welcome') })
  await account.login('ann@home.test', password)
  expect(chat.state).toEqual({ status: 'failed' })
})

test('the tickets are not opened for somebody who has signed out meanwhile', async () => {
  const { service, state, device, account } = await signedIn()
  const open = vi.spyOn(device.links, 'open').mockResolvedValue()
  const late = service.next('POST user/getQuickLoginUrl').hold()
  const opening = openTickets(state)
  await late.arrived
  await account.logout()
  late.release()
  await opening
  expect(open).not.toHaveBeenCalled()
})

test('a double tap opens the tickets once, and a later one opens them again', async () => {
  const { state, device } = await signedIn()
  const open = vi.spyOn(device.links, 'open').mockResolvedValue()
  await openTickets(state)
  await openTickets(state)
  expect(open).toHaveBeenCalledOnce()
  // Each poll asks again, until a request is no longer taken for a repeat of the earlier one and a
  // second link opens.
  await expect.poll(() => openTickets(state).then(() => open.mock.calls.length)).toBe(2)
})

test('the tickets open for whoever asks again elsewhere while the first answer is still to come', async () => {
  const { service, state, device } = await signedIn()
  const open = vi.spyOn(device.links, 'open').mockResolvedValue()
  const late = service.next('POST user/getQuickLoginUrl').hold()
  // Passed as `isWanted`, this says that the first caller no longer wants the page. Only the
  // second call, which uses the default, may open the link.
  const hasLeft = () => false
  const both = [openTickets(state, hasLeft), late.arrived.then(() => openTickets(state))]
  await late.arrived
  late.release()
  await Promise.all(both)
  expect(open).toHaveBeenCalledOnce()
})
