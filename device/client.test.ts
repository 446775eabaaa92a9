/*
 * Tests calls from a page to a service on the host, over a real WebSocket on this machine.
 * `connectTo` starts a server that offers the object a test passes in, and returns the page's side
 * of it, so arguments, answers, events and aborts all cross the connection. Each test gets its own
 * server and socket, which are closed when it finishes.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { WebSocketServer } from 'ws'
import { greet, serveDevice } from '../host/page/connection.ts'
import { openConnection } from './client.ts'
import type { Device } from './device.ts'
import { DeviceError } from './device-error.ts'

/** A page connected to a machine with one service. */
async function connectTo<Service extends object>(service: Service) {
  const server = new WebSocketServer({ host: '127.0.0.1', port: 0 })
  onTestFinished(() => server.close())
  server.on('connection', (socket) => {
    greet(socket, { secret: '', anotherPage: false })
    serveDevice({ service } as unknown as Device, socket)
  })
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const socket = new WebSocket(`ws://127.0.0.1:${port}`)
  onTestFinished(() => socket.close())
  const { device, ended } = await openConnection(socket, () => {})
  return { service: (device as unknown as { service: Service }).service, ended, socket, server }
}

test('arguments and answers arrive as they were', async () => {
  const { service } = await connectTo({ echo: async (...args: unknown[]) => args })
  // JSON would lose or refuse all of these: a bigint, bytes, an undefined property and NaN.
  // `toStrictEqual` also tells `{ a: undefined }` from `{}`.
  const args = [7000000000000000001n, new Uint8Array([1, 2, 3]), { a: undefined }, [Number.NaN]]
  expect(await service.echo(...args)).toStrictEqual(args)
})

test('a failure keeps its kind, code and details', async () => {
  const { service } = await connectTo({
    async refuse() {
      throw new DeviceError('http', 'Not found', { code: 'bad-response', details: { status: 404 } })
    },
    async stumble() {
      throw new TypeError('x is not a function')
    },
  })
  // Turns the rejection into a value, so that two checks can look at one failure. If the call
  // succeeded, the first check would fail.
  const failure = await service.refuse().catch((error: unknown) => error)
  expect(failure).toBeInstanceOf(DeviceError)
  expect(failure).toMatchObject({
    kind: 'http',
    message: 'Not found',
    code: 'bad-response',
    details: { status: 404 },
  })
  await expect(service.stumble()).rejects.toMatchObject({ kind: 'other' })
})

test('calls start in the order in which they were made, and none waits for another', async () => {
  const started: number[] = []
  const { service } = await connectTo({
    async wait(number: number, _content?: Uint8Array) {
      started.push(number)
      if (number === 0) await new Promise(() => {})
    },
  })
  // The large content gives later, smaller calls a chance to overtake this one, and its answer
  // never comes. The others can finish only if they don't wait for it.
  service.wait(0, new Uint8Array(1_000_000)).catch(() => {}) // Pending until the page leaves.
  await Promise.all([1, 2, 3, 4].map((number) => service.wait(number)))
  expect(started).toEqual([0, 1, 2, 3, 4])
})

test('a call tells events through its functions until its signal is aborted', async () => {
  const { service } = await connectTo({
    async follow({ onChange, signal }: { onChange: (n: bigint) => void; signal: AbortSignal }) {
      onChange(1n)
      onChange(2n)
      await once(signal, 'abort')
      onChange(3n)
      return 'ended'
    },
  })
  const heard: bigint[] = []
  const abort = new AbortController()
  const onChange = (number: bigint) => {
    // `push` returns the new length, so the second event aborts. The service sends 3n after that,
    // and it still has to arrive before the answer.
    if (heard.push(number) === 2) abort.abort()
  }
  expect(await service.follow({ onChange, signal: abort.signal })).toBe('ended')
  expect(heard).toEqual([1n, 2n, 3n])
  // Here the signal is aborted before the call. The service waits for an abort event, so the call
  // ends only if that event still reaches it.
  expect(await service.follow({ onChange, signal: abort.signal })).toBe('ended')
})

test('only what a service itself holds can be called', async () => {
  const { service } = await connectTo({ known: async () => {} })
  const wild = service as unknown as Record<string, () => Promise<unknown>>
  // Apart from the first, these names exist on every plain object through its prototype, so
  // looking a method up by name alone would find them.
  for (const name of ['unknown', 'toString', 'constructor', '__proto__']) {
    await expect(wild[name]?.()).rejects.toMatchObject({ code: 'missing' })
  }
})

test('a page that leaves aborts its calls', async () => {
  const aborted = Promise.withResolvers<void>()
  const { service, socket } = await connectTo({
    async hold(signal: AbortSignal) {
      await once(signal, 'abort')
      aborted.resolve()
    },
  })
  // This signal is never aborted by the page; the abort that the service sees comes from the
  // closed socket.
  service.hold(new AbortController().signal).catch(() => {})
  socket.close()
  await aborted.promise
})

test('when the host dies, running and later calls fail', async () => {
  const { service, ended, server } = await connectTo({ wait: () => new Promise<void>(() => {}) })
  const running = service.wait()
  // `terminate` drops the connection without a closing handshake, as a host that dies would.
  for (const socket of server.clients) socket.terminate()
  await expect(running).rejects.toMatchObject({ code: 'unreachable' })
  expect(await ended).toBe('lost')
  await expect(service.wait()).rejects.toMatchObject({ code: 'unreachable' })
})
