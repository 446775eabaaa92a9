/*
 * Tests the agent's notifier and its list of invitees against a service whose next answer to a
 * request can be failed or held back. Held answers put events in a fixed order: a test awaits
 * `arrived`, takes the competing step, and then calls `release`.
 */
import { expect, test } from 'vitest'
import { seedEmail } from '../../service/accounts.ts'
import { invitationsProgramme } from '../../service/invitations/programme.ts'
import { isAgentProvider, platformAgentProvider } from './agent.ts'
import { inviteesProvider } from './ledger/lists.ts'
import { signInAs } from './testing/sign-in.ts'

test('a reload neither takes the overview away when it fails, nor brings back an older one', async () => {
  const { service, agent } = await signInAs('agent')
  void service.next('GET user/agent/overview').fail()
  await agent.refresh()
  expect(agent.state).toMatchObject({
    overview: { status: 'active' },
    error: 'The service has failed.',
  })

  // The older overview is held while the domain change replaces the state and drops the shared
  // load. When the old answer comes at last, it must not erase `pendingChange`.
  const stale = service.next('GET user/agent/overview').hold()
  const loaded = agent.refresh()
  await stale.arrived
  await agent.changeDomain('lucky')
  stale.release()
  await loaded
  expect(agent.state).toMatchObject({
    overview: { domain: { pendingChange: { slug: 'lucky' } } },
    loading: false,
    error: null,
  })
})

test('late answers for one account neither show to the next nor sign it out', async () => {
  const { service, state, account, agent, become } = await signInAs('agent')
  const change = service.next('POST user/agent/domain/change').hold()
  const changed = agent.changeDomain('lucky')
  await change.arrived
  // Ends the agent's session at the service, after the domain change has arrived but before the
  // list is requested.
  service.accounts.get(seedEmail('agent')).devices = []
  const list = service.next('GET user/agent/withdrawals').hold()
  // The `catch` is attached at once, because the rejection comes while other promises are awaited.
  const refused = agent.withdrawals({ page: 1 }).catch(String)
  await list.arrived
  await become('demo')
  change.release()
  list.release()
  await changed
  expect(await refused).toBe('Your sign-in has expired.')
  expect([state.read(isAgentProvider), account.state.subscription?.email]).toEqual([
    false,
    seedEmail('demo'),
  ])
})

test('a session that has ended signs the person out, and nothing more is asked', async () => {
  const { service, state, account, agent } = await signInAs('agent')
  service.accounts.get(seedEmail('agent')).devices = []
  await expect(agent.changeDomain('lucky')).rejects.toMatchObject({ sessionEnded: true })
  expect([account.state.session, state.read(platformAgentProvider).overview]).toEqual([null, null])
  await expect(state.notifier(platformAgentProvider).invitees({ page: 1 })).rejects.toThrow(
    'Sign in first',
  )
})

test('a list stops after a failure until Retry, shows no record twice, and ends', async () => {
  const { service, show } = await signInAs('agent')
  const list = show(inviteesProvider('visit', null))
  await expect.poll(() => list.state.items.length).toBe(20)
  void service.next('GET user/agent/invitees').fail()
  await list.loadMore()
  // Must not send a request: only one failure was queued, so another request would succeed and
  // bring more than 20 records.
  await list.loadMore()
  expect([list.state.items.length, list.state.error]).toEqual([20, 'The service has failed.'])

  // The sign-up shifts the list by one, so the second page repeats a record that is already shown:
  // 20 + 19 = 39. The two concurrent calls must load just one page. The last page then adds 3,
  // which makes 42.
  service.use(invitationsProgramme).signUp(service.accounts.get(seedEmail('agent')), 'zoe')
  await Promise.all([list.retry(), list.loadMore()])
  expect(list.state.items).toHaveLength(39)
  await list.loadMore()
  expect([list.state.items.length, list.state.hasMore]).toEqual([42, false])
})
