import { Decoder, Encoder, type Frame } from './codec.ts'
import type { Device } from './device.ts'
import { DeviceError } from './device-error.ts'
import type { Links } from './links.ts'
import {
  devicePath,
  type Greeting,
  pageLeft,
  protocolName,
  type Reply,
  type Request,
  type Substitute,
  takenOver,
  takeOverPath,
} from './protocol.ts'

export interface DeviceConnection {
  readonly device: Device
  /** Resolves when the connection has ended: the host has stopped, or another page has taken over. */
  readonly ended: Promise<'lost' | 'taken over'>
}

/**
 * Connects this page to the host that served it. Fails with the code "another-page" while another page is connected,
 * unless `takeOver` ends that one's connection; with "not-admitted" when the page was opened by an address that is no
 * longer valid; and with "unreachable", as every later call does, when the host has stopped.
 */
export async function connectDevice({ takeOver = false } = {}): Promise<DeviceConnection> {
  const secrets = new Set([takeKeyFromAddress(), localStorage.getItem('secret') ?? ''])
  secrets.delete('')
  const address = `ws://${location.host}${takeOver ? takeOverPath : devicePath}`
  const socket = new WebSocket(address, [protocolName, ...secrets])
  addEventListener('pagehide', () => socket.close(pageLeft))
  try {
    const remember = (secret: string) => localStorage.setItem('secret', secret)
    const connection = await openConnection(socket, remember)
    openInTabs(connection.device.links)
    return connection
  } catch (error) {
    // A browser reports a refused web socket and an unreachable host by the same error.
    if (!(error instanceof DeviceError && error.code === 'unreachable' && (await isHostThere())))
      throw error
    throw new DeviceError('other', 'This address is no longer valid.', { code: 'not-admitted' })
  }
}

/** Opens web links in tabs of this browser. The host would have to start one, by a file that not every browser can read. */
function openInTabs(links: Links): void {
  const openByHost = links.open.bind(links)
  links.open = async (address) => {
    const page = await links.locate(address)
    // A browser blocks new tabs when the person's last press was too long ago.
    if (!/^https?:/.test(page) || !window.open(page)) await openByHost(address)
  }
}

const isHostThere = () =>
  // oxlint-disable-next-line no-restricted-globals -- It asks the host itself, not the outside.
  fetch('/', { method: 'HEAD' }).then(
    ({ ok }) => ok,
    () => false,
  )

/** Takes the key out of the URL. It works only once, so a reload or the history must not bring it back. */
function takeKeyFromAddress(): string {
  const [, key] = /^#([0-9a-f]+)$/.exec(location.hash) ?? []
  if (!key) return ''
  history.replaceState(history.state, '', location.pathname + location.search)
  return key
}

/** Creates the device for a new web socket. `remember` gets the secret with which a page can open further sockets. */
export async function openConnection(
  socket: WebSocket,
  remember: (secret: string) => void,
): Promise<DeviceConnection> {
  const calls = new Calls(socket)
  const { secret, anotherPage } = await calls.greeting
  remember(secret)
  if (anotherPage) {
    throw new DeviceError('other', 'Torvane is open in another window.', { code: 'another-page' })
  }
  const device = membersOnDemand((service) =>
    membersOnDemand(
      (method) =>
        (...args: unknown[]) =>
          calls.start(service, method, args),
    ),
  )
  return { device: device as unknown as Device, ended: calls.ended }
}

/** An object that makes each member at its first use, except "then", which would make it look like a promise. */
function membersOnDemand<Member>(make: (name: string) => Member): Record<string, Member> {
  return new Proxy<Record<string, Member>>(Object.create(null), {
    get(made, name) {
      if (typeof name === 'symbol' || name === 'then') return undefined
      return (made[name] ??= make(name))
    },
  })
}

type Listener = (...args: unknown[]) => void

interface Call {
  resolve(value: unknown): void
  reject(error: DeviceError): void
  /** The functions among the call's arguments. */
  listeners: Listener[]
}

/** How much the page sends at once, before its other tasks get a turn. */
const maxBytesPerTurn = 100_000

/** Sends calls over one web socket, and receives their answers and events. */
class Calls {
  readonly greeting: Promise<Greeting>
  readonly ended: Promise<'lost' | 'taken over'>
  readonly #socket: WebSocket
  readonly #encoder = new Encoder()
  readonly #running = new Map<number, Call>()
  #started = 0
  /** Frames that were not sent yet. */
  readonly #waiting: Frame[] = []
  readonly #nextTurn = new MessageChannel()

  constructor(socket: WebSocket) {
    this.#socket = socket
    this.greeting = this.#answerTo(0, []) as Promise<Greeting>
    const decoder = new Decoder((reply) => this.#receive(reply as Reply))
    socket.binaryType = 'arraybuffer'
    socket.addEventListener('message', ({ data }) => decoder.read(new Uint8Array(data)))
    this.#nextTurn.port1.onmessage = () => this.#sendWaiting()
    this.ended = new Promise((resolve) => {
      socket.addEventListener('close', ({ code }) => {
        for (const call of this.#running.values()) call.reject(unreachable())
        this.#running.clear()
        this.#nextTurn.port1.close()
        resolve(code === takenOver ? 'taken over' : 'lost')
      })
    })
  }

  async start(service: string, method: string, args: unknown[]): Promise<unknown> {
    if (this.#socket.readyState !== WebSocket.OPEN) throw unreachable()
    const call = ++this.#started
    const listeners: Listener[] = []
    let signal: AbortSignal | undefined
    const substitute = (argument: unknown): Substitute => {
      if (typeof argument === 'function') return [call, listeners.push(argument as Listener) - 1]
      if (argument instanceof AbortSignal) {
        signal = argument
        return [call]
      }
      throw new TypeError('Only plain values, functions and abort signals cross to the machine')
    }
    this.#send([call, service, method, args], substitute)
    const abort = () => this.#send([call])
    if (signal?.aborted) abort()
    signal?.addEventListener('abort', abort)
    try {
      return await this.#answerTo(call, listeners)
    } finally {
      signal?.removeEventListener('abort', abort)
    }
  }

  #answerTo(call: number, listeners: Listener[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      this.#running.set(call, { resolve, reject, listeners })
    })
  }

  #send(request: Request, substitute?: (argument: unknown) => Substitute): void {
    const isBusy = this.#waiting.length > 0
    this.#waiting.push(...this.#encoder.encode(request, substitute))
    if (!isBusy) this.#sendWaiting()
  }

  /** Sends a large message in several tasks, so that the page stays responsive. Timers are slow in a hidden page. */
  #sendWaiting(): void {
    let length = 0
    while (length < maxBytesPerTurn) {
      const frame = this.#waiting.shift()
      if (!frame) return
      this.#socket.send(frame)
      length += frame.length
    }
    if (this.#waiting.length > 0) this.#nextTurn.port2.postMessage(null)
  }

  #receive(reply: Reply): void {
    const call = this.#running.get(reply[0])
    if (!call) return
    switch (reply[1]) {
      case 'event':
        call.listeners[reply[2]]?.(...reply[3])
        return
      case 'answer':
        call.resolve(reply[2])
        break
      case 'failure': {
        const { kind, message, code, details } = reply[2]
        call.reject(new DeviceError(kind, message, { code, details }))
      }
    }
    this.#running.delete(reply[0])
  }
}

function unreachable(): DeviceError {
  return new DeviceError('other', 'Torvane has stopped. Start it again.', { code: 'unreachable' })
}
