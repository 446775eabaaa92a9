import { randomInt } from 'node:crypto'
import { createSocket } from 'node:dgram'
import { EventEmitter, once } from 'node:events'
import { writeFileSync } from 'node:fs'
import { createServer as createWebServer, request } from 'node:http'
import { connect, createServer, Server, Socket } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { onTestFinished, vi } from 'vitest'
import type { CoreEvent } from '../../../device/core-protocol.ts'
import { temporaryFolder } from '../../testing/test-device.ts'
import { listen } from '../../testing/test-server.ts'
import { type CoreServer, createCore } from '../core.ts'

export interface TestCore {
  core: CoreServer
  home: string
  port: number
  events: CoreEvent[]
  /** Replaces the configuration; the port stays. */
  setUp: (configuration: object) => Promise<void>
}

/** A core in this process that listens with the given configuration until the running test has finished. */
export async function testCore(configuration: object = {}): Promise<TestCore> {
  const home = temporaryFolder()
  const events: CoreEvent[] = []
  const core = createCore(home, (event) => events.push(event))
  const port = await freePort()
  const setUp = async (next: object) => {
    writeFileSync(join(home, 'config.yaml'), JSON.stringify({ 'mixed-port': port, ...next }))
    await core['config.setup']({})
  }
  await core['log.start']()
  await setUp(configuration)
  await core['listener.start']()
  onTestFinished(async () => {
    await core['listener.stop']()
  })
  return { core, home, port, events, setUp }
}

/** Makes the port's clients look like another device from now on, since tests send nothing beyond the loopback. */
export function playGuests(port: number, remoteAddress = '::ffff:192.0.2.7'): void {
  const ends = {
    remoteAddress: { value: remoteAddress },
    localAddress: { value: '::ffff:192.0.2.1' },
  }
  const spy = vi.spyOn(Server.prototype, 'emit').mockImplementation(function (
    this: Server,
    event: string | symbol,
    ...about: unknown[]
  ) {
    const [socket] = about
    if (event === 'connection' && socket instanceof Socket && socket.localPort === port)
      Object.defineProperties(socket, ends)
    return EventEmitter.prototype.emit.call(this, event, ...about)
  })
  onTestFinished(() => spy.mockRestore())
}

/**
 * Returns a port that stays free for the running test. It lies below the ephemeral ports. The UDP port of the same
 * number is held meanwhile, which tells other tests that it is taken.
 */
export async function freePort(): Promise<number> {
  for (;;) {
    const port = randomInt(20_000, 32_000)
    const claim = createSocket('udp4')
    onTestFinished(() => void claim.close())
    try {
      await once(claim.bind(port, '127.0.0.1'), 'listening')
      await using trial = createServer()
      await once(trial.listen(port, '127.0.0.1'), 'listening')
      return port
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    }
  }
}

/** Answers each request with its method, path and body, and closes no connection by itself. */
export function echoPage(): Promise<number> {
  return listen(
    createWebServer({ keepAliveTimeout: 0 }, (incoming, response) => {
      void text(incoming).then((body) => response.end(`${incoming.method} ${incoming.url} ${body}`))
    }),
  )
}

export type ProxyProtocol = 'http' | 'connect' | 'socks5'

interface Ask {
  protocol: ProxyProtocol
  port: number
  /** "user:password" */
  user?: string
}

/** Requests a page through the proxy. Returns its text, or "refused" with the code that the proxy answered. */
export async function fetchThrough({ protocol, port, user }: Ask, url: string): Promise<string> {
  const { host, hostname, port: targetPort, pathname } = new URL(url)
  const credentials = user && `Basic ${Buffer.from(user).toString('base64')}`
  const headers = credentials ? { 'proxy-authorization': credentials } : {}
  if (protocol === 'http') {
    const [answer] = await once(
      request({ port, path: url, headers: { host, ...headers } }).end(),
      'response',
    )
    return answer.statusCode === 200 ? await text(answer) : `refused ${answer.statusCode}`
  }
  let tunnel: Socket
  if (protocol === 'connect') {
    const asked = request({ port, method: 'CONNECT', path: host, headers }).end()
    const [answer, socket] = await once(asked, 'connect')
    if (answer.statusCode !== 200) return `refused ${answer.statusCode}`
    tunnel = socket
  } else {
    const greeted = await greetSocks(port, hostname, Number(targetPort), user)
    if (typeof greeted === 'string') return greeted
    tunnel = greeted
  }
  const [answer] = await once(
    request({ createConnection: () => tunnel, path: pathname }).end(),
    'response',
  )
  return await text(answer)
}

/** Speaks SOCKS5 byte by byte, as RFC 1928 and 1929 have it. */
async function greetSocks(port: number, host: string, targetPort: number, user?: string) {
  const socket = connect(port, '127.0.0.1')
  const ask = async (...bytes: (number | string)[]) => {
    socket.write(
      Buffer.concat(
        bytes.map((part) => (typeof part === 'string' ? Buffer.from(part) : Buffer.of(part))),
      ),
    )
    const [answer] = await once(socket, 'data')
    return answer[1]
  }
  const method = user ? 2 : 0
  if ((await ask(5, 1, method)) !== method) return 'refused method'
  const [name = '', password = ''] = user?.split(':') ?? []
  if (user && (await ask(1, name.length, name, password.length, password)) !== 0)
    return 'refused user'
  const reply = await ask(5, 1, 0, 3, host.length, host, targetPort >> 8, targetPort & 255)
  return reply === 0 ? socket : `refused ${reply}`
}
