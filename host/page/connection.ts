import type { WebSocket } from 'ws'
import type { ChannelEvent } from '../../device/channels.ts'
import { Decoder, Encoder } from '../../device/codec.ts'
import type { Device } from '../../device/device.ts'
import { DeviceError } from '../../device/device-error.ts'
import {
  type Greeting,
  type Reply,
  type Request,
  type Substitute,
  takenOver,
} from '../../device/protocol.ts'
import { toDeviceError } from '../failures.ts'

/** Answers the calls that a page makes over its socket, and aborts them when the socket closes. */
export function serveDevice(device: Device, socket: WebSocket): void {
  const running = new Map<number, AbortController>()
  const abortOf = (call: number) => {
    const abort = running.get(call) ?? new AbortController()
    running.set(call, abort)
    return abort
  }
  const revive = (substitute: unknown) => {
    const [call, listener] = substitute as Substitute
    if (listener === undefined) return abortOf(call).signal
    return (...args: unknown[]) => {
      // A frozen page reads nothing, and reports must not pile up in memory for it.
      if (isReports(args[0]) && socket.bufferedAmount > maxBufferedBytes) return
      send(socket, [call, 'event', listener, args])
    }
  }
  const answer = async (request: Request) => {
    if (request.length === 1) return running.get(request[0])?.abort()
    const [call, service, method, args] = request
    try {
      send(socket, [call, 'answer', await findMethod(device, service, method)(...args)])
    } catch (error) {
      const { kind, message, code, details } = toDeviceError(error)
      send(socket, [call, 'failure', { kind, message, code, details }])
    } finally {
      running.delete(call)
    }
  }
  const decoder = new Decoder((request) => {
    if (!isRequest(request)) throw new TypeError('This is no call')
    void answer(request)
  }, revive)
  socket.on('message', ({ buffer, byteOffset, length }: Buffer<ArrayBuffer>) => {
    try {
      decoder.read(new Uint8Array(buffer, byteOffset, length))
    } catch {
      socket.close(invalidData)
    }
  })
  socket.on('close', () => {
    for (const abort of running.values()) abort.abort()
  })
}

function isRequest(message: unknown): message is Request {
  if (!Array.isArray(message) || typeof message[0] !== 'number') return false
  const [, service, method, args] = message as unknown[]
  const isCall = typeof service === 'string' && typeof method === 'string' && Array.isArray(args)
  return isCall || message.length === 1
}

const isReports = (event: unknown) => (event as ChannelEvent | undefined)?.method === 'reports'

const maxBufferedBytes = 1024 * 1024

/** The standard close code for a message with invalid data. */
const invalidData = 1007

export function greet(socket: WebSocket, greeting: Greeting): void {
  send(socket, [0, 'answer', greeting])
}

/** Ends a page's connection in favour of another page. A page that doesn't react is cut off. */
export async function endForAnother(socket: WebSocket): Promise<void> {
  const cutOff = setTimeout(() => socket.terminate(), 1000)
  socket.close(takenOver)
  // Not by `once`, which rejects when the page's last frame is damaged.
  await new Promise((resolve) => socket.once('close', resolve))
  clearTimeout(cutOff)
}

const encoder = new Encoder()

function send(socket: WebSocket, reply: Reply): void {
  for (const frame of encoder.encode(reply)) socket.send(frame)
}

type Method = (...args: unknown[]) => Promise<unknown>

/** Finds a method among a service's own properties, so that inherited ones such as "toString" can't be called. */
function findMethod(device: Device, service: string, method: string): Method {
  if (Object.hasOwn(device, service)) {
    const methods = device[service as keyof Device] as object
    if (Object.hasOwn(methods, method)) return methods[method as keyof typeof methods]
  }
  throw new DeviceError('other', `This machine has no ${service}.${method}`, { code: 'missing' })
}
