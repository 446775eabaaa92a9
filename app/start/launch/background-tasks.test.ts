/*
 * Checks the background tasks of a launch against a test service that can refuse a single request.
 * One test follows the public config through failure, refresh and another failure; the other
 * checks that a desktop's files are left alone.
 */
import { expect, test, vi } from 'vitest'
import { Refusal } from '../../../service/programme.ts'
import { openMachine } from '../../account/testing/open-app.ts'
import { platformPublicConfigProvider } from '../../platform/operations/public-config.ts'
import { appPathProvider } from '../../state/machine/device.ts'
import { platformPlansProvider } from '../../store/plans.ts'
import { preloadPlatformData, runBackgroundTasks } from './background-tasks.ts'

test('a preload that fails is made good by one shared refresh, whose answer outlasts later failures', async () => {
  const { service, open } = await openMachine()
  const { state, device } = await open()
  const failOnce = () =>
    void service.next('GET guest/comm/config').fail(new Refusal(429, 'BUSY', 'Busy'))
  failOnce()
  // This resolves despite the refusal, because the preload waits for both requests to settle and
  // leaves the failure in the provider's state.
  await preloadPlatformData(state.ready)
  const config = state.notifier(platformPublicConfigProvider)
  expect([config.state.status, state.read(platformPlansProvider).status]).toEqual([
    'failed',
    'ready',
  ])

  const request = vi.spyOn(device.http, 'request')
  // The second call is made while the first is still waiting for its answer, so both receive the
  // same object from one request.
  const [first, second] = await Promise.all([config.refresh(), config.refresh()])
  expect(second).toBe(first)
  expect(request).toHaveBeenCalledOnce()

  failOnce()
  await expect(config.refresh()).rejects.toThrow('Busy')
  // The caller learns of the failure, but the state keeps the earlier answer.
  expect(config.state).toEqual({ status: 'ready', value: first })
})

test('a desktop, which downloads no updates, keeps a folder of the person’s own in their place', async () => {
  const { state, device } = await (await openMachine()).open()
  const file = `${state.read(appPathProvider).updateDirPath}/notes`
  await device.files.write(file, 'mine')
  runBackgroundTasks(state)
  // `runBackgroundTasks` returns nothing to wait for. Awaiting a preload gives the work it has
  // started time to proceed before the file is checked.
  await preloadPlatformData(state.ready)
  expect(await device.files.readText(file)).toBe('mine')
})
