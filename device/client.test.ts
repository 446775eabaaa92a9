import { expect, test } from 'vitest'
import { connectPage, testHost } from '../host/testing/test-host.ts'

test('a call gives the answer', async () => {
  const host = await testHost()
  const { device } = await connectPage(host.pageAddress())
  expect(await device.system.processId()).toBe(process.pid)
})
