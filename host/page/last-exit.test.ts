/*
 * Ends a page's connection in various ways and checks whether the host noted an exit by the
 * person.
 */
import { once } from 'node:events'
import { expect, test, vi } from 'vitest'
import type { WebSocket } from 'ws'
import { pageLeft, takeOverPath } from '../../device/protocol.ts'
import { waitTimeoutMs } from '../../tools/testing/wait-timeout.ts'
import type { Host } from '../host.ts'
import { temporaryFolder } from '../testing/test-device.ts'
import { openSocket, testHost } from '../testing/test-host.ts'
import { readLastExit } from './last-exit.ts'

// An exit is noted for the codes `pageLeft` and `takenOver`, and when the host closes while it has
// a page. A terminated socket or code 1001 leaves no note.
test.each<[how: string, end: (page: WebSocket, host: Host) => unknown, isExit: boolean]>([
  ['is left', (page) => page.close(pageLeft), true],
  ['gives way to another', (_, host) => openSocket(host, takeOverPath), true],
  ['ends with the host', (_, host) => host.close(), true],
  ['breaks down', (page) => page.terminate(), false],
  ['is killed by the browser', (page) => page.close(1001), false],
])('a page that %s', async (_, end, isExit) => {
  const dataFolder = temporaryFolder()
  const host = await testHost({ dataFolder })
  const page = await openSocket(host)
  const before = Date.now()
  // `once` comes first, so that it can't miss the close.
  await Promise.all([once(page, 'close'), end(page, host)])
  await openSocket(host).catch(() => {}) // Answered after the host has handled the end.
  // Without a note the timestamp counts as 0, which is before the start. Such rows pass at the
  // first look, so the host must have handled the end by then.
  await vi.waitFor(async () => {
    const { reason, timestamp = 0 } = (await readLastExit(dataFolder)) ?? {}
    expect([reason, timestamp >= before]).toEqual(isExit ? [10, true] : [undefined, false])
  }, waitTimeoutMs)
})
