/*
 * Tests a page's connection from both ends: most tests talk to a whole host over real sockets, the
 * last one gives `serveDevice` a fake socket and device. They cover messages that are no calls,
 * notes that can't be written, refused sockets and pages that stop reading.
 */
import { EventEmitter, once } from 'node:events'
import { mkdirSync, rmSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { WebSocket } from 'ws'
import type { ChannelEvent } from '../../device/channels.ts'
import { Encoder } from '../../device/codec.ts'
import type { Device } from '../../device/device.ts'
import { pageLeft, takeOverPath } from '../../device/protocol.ts'
import { temporaryFolder } from '../testing/test-device.ts'
import { connectPage, openSocket, testHost } from '../testing/test-host.ts'
import { serveDevice } from './connection.ts'

// `test.for` passes an array as one argument, where `test.each` would spread it. [1, "system"] is
// neither a call of four parts nor the lone number that aborts one.
test.for([null, 5, {}, [], [1, 'system']])(
  '%j is no call, and ends only its socket',
  async (message) => {
    const host = await testHost()
    const socket = await openSocket(host)
    for (const frame of new Encoder().encode(message)) socket.send(frame)
    expect((await once(socket, 'close'))[0]).toBe(1007)
  },
)

test('a note that can’t be written costs only that note', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const dataFolder = temporaryFolder()
  const host = await testHost({ dataFolder })
  const notes = ['last-exit', 'page-address'].map((name) => join(dataFolder, name))
  for (const note of notes) {
    rmSync(note, { force: true })
    // A folder in the place of the file makes writing the note fail.
    mkdirSync(note)
  }
  ;(await openSocket(host)).close(pageLeft)
  await expect.poll(() => warn.mock.calls).toHaveLength(2)
  const { device } = await connectPage(host.pageAddress(), takeOverPath)
  expect(await device.system.commandLine()).toEqual([])
  for (const note of notes) rmSync(note, { recursive: true })
})

test('a refused socket is closed, also when the other side keeps its half open', async () => {
  const { port } = new URL((await testHost()).pageAddress())
  // With `allowHalfOpen` this side doesn't end when the host does, so only the host's `destroy`
  // can close the connection.
  const socket = connect({ host: '127.0.0.1', port: Number(port), allowHalfOpen: true })
  onTestFinished(() => void socket.destroy())
  socket.on('error', () => {})
  socket.write(
    'GET /device HTTP/1.1\r\nHost: a\r\nConnection: upgrade\r\nUpgrade: websocket\r\n\r\n',
  )
  // Unless the answer is read, "end" doesn't come.
  await once(socket.resume(), 'end')
  // Writing to a destroyed connection brings a reset, which destroys this socket too.
  await expect.poll(() => !socket.write('still there?') && socket.destroyed).toBe(true)
})

test('a page that doesn’t read is sent no more reports, but all else', () => {
  const socket = Object.assign(new EventEmitter(), { bufferedAmount: 0, send: vi.fn() })
  let tell = (_event: ChannelEvent) => {}
  // Never resolves, so no answer is sent and `send` counts events alone.
  const follow = (onEvent: typeof tell) => new Promise(() => (tell = onEvent))
  serveDevice({ channels: { follow } } as unknown as Device, socket as unknown as WebSocket)
  // The listener is encoded as [1, 0], call 1 and listener 0, from which `serveDevice` makes a
  // function that sends events.
  for (const frame of new Encoder().encode([1, 'channels', 'follow', [() => {}]], () => [1, 0])) {
    socket.emit('message', Buffer.from(frame as Uint8Array))
  }
  tell({ method: 'reports' })
  // 2 MiB, above the limit of 1 MiB.
  socket.bufferedAmount = 2 ** 21
  tell({ method: 'reports' })
  expect(socket.send).toHaveBeenCalledTimes(1)
  tell({ method: 'stopped' })
  expect(socket.send).toHaveBeenCalledTimes(2)
})
