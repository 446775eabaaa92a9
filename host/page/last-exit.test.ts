import { once } from 'node:events'
import { expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { devicePath, pageLeft, protocolName, takeOverPath } from '../../device/protocol.ts'
import { patience } from '../../tools/testing/patience.ts'
import type { Host } from '../host.ts'
import { temporaryFolder } from '../testing/test-device.ts'
import { testHost } from '../testing/test-host.ts'
import { readLastExit } from './last-exit.ts'

async function openPage(host: Host, path = devicePath): Promise<WebSocket> {
  const { host: place, origin, hash } = new URL(host.pageAddress())
  const page = new WebSocket(`ws://${place}${path}`, [protocolName, hash.slice(1)], { origin })
  await once(page, 'message')
  return page
}

test.each<[how: string, end: (page: WebSocket, host: Host) => unknown, isExit: boolean]>([
  ['is left', (page) => page.close(pageLeft), true],
  ['gives way to another', (_, host) => openPage(host, takeOverPath), true],
  ['ends with the host', (_, host) => host.close(), true],
  ['breaks down', (page) => page.terminate(), false],
  ['is killed by the browser', (page) => page.close(1001), false],
])('a page that %s', async (_, end, isExit) => {
  const dataFolder = temporaryFolder()
  const host = await testHost({ dataFolder })
  const page = await openPage(host)
  const before = Date.now()
  await Promise.all([once(page, 'close'), end(page, host)])
  await openPage(host).catch(() => {}) // By now the host has heard of the end.
  await vi.waitFor(async () => {
    const { reason, timestamp = 0 } = (await readLastExit(dataFolder)) ?? {}
    expect([reason, timestamp >= before]).toEqual(isExit ? [10, true] : [undefined, false])
  }, patience)
})
