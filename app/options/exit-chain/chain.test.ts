/*
 * Checks with local servers that a connected app's traffic goes through its exit proxy and is not
 * sent past it. The setup starts a second core as the exit, saves it as the chain, connects in
 * global mode and returns `takesExit`. Several tests call that again after a disturbance, such as
 * new line addresses, failed downloads or a reload. Where traffic can't be carried as configured,
 * it has to be refused.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { echoPage, fetchThrough, testCore } from '../../../host/core/testing/test-core.ts'
import { Refusal } from '../../../service/programme.ts'
import { openMachine, password, register } from '../../account/testing/open-app.ts'
import { modeActionProvider } from '../../connection/mode-action.ts'
import { Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { groupsProvider } from '../../lines/groups.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import { isStartProvider } from '../../state/connection.ts'
import { currentProfileIdProvider, patchClashConfigProvider } from '../../state/settings.ts'
import { storeActionProvider } from '../../state/store-action.ts'
import { socks5ChainProvider } from './chain.ts'

const ann = 'ann@home.test'
const busy = new Refusal(429, 'BUSY', 'Come back later.')

/** An app that is connected through an exit proxy. */
async function connectThroughExit() {
  const machine = await openMachine()
  const theirs = register(machine.service, ann)
  const app = await machine.open()
  await app.account.login(ann, password)
  // This core plays the person's SOCKS5 server. It connects to targets directly, and its events
  // tell which requests reached it.
  const exit = await testCore({ rules: ['MATCH,DIRECT'] })
  const chain = {
    ...Socks5ChainConfig.defaults,
    enabled: true,
    host: '127.0.0.1',
    port: exit.port,
  }
  await app.state.notifier(socks5ChainProvider).save(ann, chain)
  // In rule mode, "localhost" would connect directly.
  await app.setup.applyProfile()
  await app.state.notifier(modeActionProvider).changeMode('global')
  expect(await app.setup.setRunning(true)).toBe(true)

  const page = await echoPage()
  const takesExit = async () => {
    // Emptied first, so that an earlier request to the same page can't count. The page's answer
    // alone would not prove the way it took, so the exit's events must name the page's port.
    exit.events.length = 0
    expect(
      await fetchThrough({ protocol: 'http', port: app.port }, `http://localhost:${page}/`),
    ).toBe('GET / ')
    return exit.events.some(
      (event) => event.type === 'request' && event.data.metadata.destinationPort === `${page}`,
    )
  }
  // Proves the starting point, so that a later failure comes from what the test changed.
  expect(await takesExit()).toBe(true)
  return { ...machine, ...app, theirs, page, exit, chain, takesExit }
}

test('exit and line hold when the lines get a new address, also while it can’t be downloaded', async () => {
  const { state, account, setup, theirs, takesExit } = await connectThroughExit()
  // Another token gives the lines a new address, which the app learns on its next refresh.
  Object.assign(theirs, { subscriptionToken: 'another' })
  const spyOnDownload = vi
    .spyOn(state.notifier(profilesActionProvider), 'downloadProfile')
    .mockRejectedValue(new Error('Gone'))
  await account.refresh()
  expect(account.state.message).not.toBeNull()
  await setup.applyProfile()
  expect(await takesExit()).toBe(true)

  spyOnDownload.mockRestore()
  // A line chosen by hand, to see below that the choice carries over to the new profile.
  await state.notifier(proxiesActionProvider).changeProxy('GLOBAL', 'Osaka')
  const former = state.read(currentProfileIdProvider)
  // The spy must be in place before the refresh. The poll below waits until the setup has
  // finished, so traffic is not tried halfway through.
  const fullSetup = vi.spyOn(setup, 'fullSetup')
  await account.refresh()
  expect(state.read(currentProfileIdProvider)).not.toBe(former)
  await expect.poll(() => fullSetup).toHaveResolved()
  expect(await takesExit()).toBe(true)
  expect(state.read(groupsProvider).find(({ name }) => name === 'GLOBAL')?.now).toBe('Osaka')
})

test('a reload goes on with the former lines while the new ones can’t be downloaded', async () => {
  const { open, service, device, theirs, takesExit } = await connectThroughExit()
  Object.assign(theirs, { subscriptionToken: 'another' })
  for (const path of ['user/app/subscribe', 'client/subscribe'])
    void service.next(`GET ${path}`).fail(busy)
  // The reloaded app gets the same device, and with it what the former one left there. It reports
  // the failed download but must stay connected.
  const { state, account } = await open({ reloading: device })
  expect(account.state.message).not.toBeNull()
  expect(state.read(isStartProvider)).toBe(true)
  expect(await takesExit()).toBe(true)
})

test('when the new configuration can’t be written, traffic is blocked instead of using the former one', async () => {
  const { state, device, setup, port, page, chain } = await connectThroughExit()
  // Applying the profile without the exit first leaves a working configuration that would send
  // traffic past it. That is the one that must not stay in force when the next write fails.
  await state.notifier(socks5ChainProvider).save(ann, { ...chain, enabled: false })
  await setup.applyProfile()
  vi.spyOn(device.files, 'writeAtomically').mockRejectedValue(new Error('The disk is full'))
  await state.notifier(socks5ChainProvider).save(ann, chain)
  expect(await setup.applyProfile()).toBe(false)
  // Without lines, the app then disconnects.
  const answer = fetchThrough({ protocol: 'http', port }, `http://localhost:${page}/`)
  // Both outcomes count as blocked: the core still runs and refuses, or the app has disconnected
  // and nothing listens on the port. A page that was fetched would give its text here and fail the
  // test.
  expect(['refused 403', 'ECONNREFUSED']).toContain(await answer.catch(({ code }) => code))
})

test('after a reload the core works by what the page shows, also when a change was not stored', async () => {
  const { open, state, device, setup, takesExit } = await connectThroughExit()
  await setup.applyProfile({ force: true })
  // Stores "global" before writes begin to fail, so this is the mode that the reload finds.
  await state.notifier(storeActionProvider).savePreferences()
  for (const write of ['setText', 'remove'] as const)
    vi.spyOn(device.preferences, write).mockRejectedValue(new Error('The disk is full'))
  // This change can't be stored, so the reloaded page shows "global" again. A core still in rule
  // mode would connect to "localhost" directly, and `takesExit` would be false.
  await state.notifier(modeActionProvider).changeMode('rule')
  const reloaded = await open({ reloading: device })
  expect(reloaded.state.read(patchClashConfigProvider).mode).toBe('global')
  expect(await takesExit()).toBe(true)
})

test('a reload cuts nothing, also while the service is away; the end of the plan does', async () => {
  const { open, service, device, port, page, theirs, takesExit } = await connectThroughExit()
  // A raw tunnel stands for a long download. Its first data is the proxy's answer to CONNECT;
  // later requests go through the same socket, so they show whether it was cut.
  const download = connect(port, '127.0.0.1')
  onTestFinished(() => void download.destroy())
  download.write(`CONNECT localhost:${page} HTTP/1.1\r\n\r\n`)
  await once(download, 'data')
  const isOpen = async () => {
    download.write('GET /more HTTP/1.1\r\nHost: localhost\r\n\r\n')
    // Waiting for data alone would hang on a cut tunnel. A close event carries a boolean, whose
    // text does not contain "/more", so the result is false.
    const [answer] = await Promise.race([once(download, 'data'), once(download, 'close')])
    return String(answer).includes('/more')
  }

  await open({ reloading: device })
  expect(await isOpen()).toBe(true)
  // This reload can't learn the plan. A missing subscription must not be treated like an ended
  // one.
  void service.next('GET user/getSubscribe').fail(busy)
  const { state, account, setup } = await open({ reloading: device })
  expect(account.state.subscription).toBeNull()
  expect(state.read(isStartProvider)).toBe(true)
  await setup.applyProfile()
  expect(await takesExit()).toBe(true)
  expect(await isOpen()).toBe(true)

  // The service answers again, so the lines load. Applying the profile with them must not cut the
  // tunnel either.
  await account.refreshIfStale()
  await expect.poll(() => state.read(groupsProvider)).not.toEqual([])
  await setup.applyProfile()
  expect(await takesExit()).toBe(true)
  expect(await isOpen()).toBe(true)
  // Ends the plan on the service. After the refresh the port is closed, so new requests fail
  // instead of going out another way.
  theirs.plan.expiresAt = 1
  await account.refresh()
  await expect(takesExit()).rejects.toThrow('ECONNREFUSED')
})

test('private addresses bypass line and exit proxy, even in global mode', async () => {
  const { port, page, exit } = await connectThroughExit()
  exit.events.length = 0
  // The literal address matters: by the name "localhost", the same page is reached through the
  // exit.
  expect(await fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`)).toBe('GET / ')
  expect(JSON.stringify(exit.events)).not.toContain(`"127.0.0.1","destinationPort":"${page}"`)
  expect(await fetchThrough({ protocol: 'http', port }, `http://[::1]:${page}/`)).toBe(
    'refused 403',
  )
})
