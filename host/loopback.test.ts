/*
 * Starts real servers by `listenOnLoopback` and asks them over HTTP. Mocks of `listen`,
 * `os.release` and `fs.existsSync` play the machines that lack an address, refuse one, or have
 * their browser outside. What `address()` tells shows which address came first.
 */
import { once } from 'node:events'
import fs from 'node:fs'
import { createServer as createHttpServer, get, type IncomingMessage } from 'node:http'
import { type AddressInfo, createServer, Server } from 'node:net'
import os from 'node:os'
import { text } from 'node:stream/consumers'
import { afterEach, expect, test, vi } from 'vitest'
import { listenOnLoopback } from './loopback.ts'
import { hasIpv6 } from './testing/has-ipv6.ts'

afterEach(() => vi.restoreAllMocks())

const server = () => createHttpServer((_, response) => response.end('ours'))
const portOf = (listening: Server) => (listening.address() as AddressInfo).port

async function ask(host: string, port: number): Promise<string> {
  const [response] = (await once(get({ host, port }), 'response')) as [IncomingMessage]
  return await text(response)
}

test.runIf(hasIpv6)('answers at all its addresses, until it stops', async () => {
  const ours = server()
  const stop = await listenOnLoopback(ours)
  const { address, port } = ours.address() as AddressInfo
  const hosts = [address, '127.0.0.1', '::1']
  for (const host of hosts) expect(await ask(host, port)).toBe('ours')
  stop()
  for (const host of hosts) await expect(ask(host, port)).rejects.toThrow()
})

// The first attempt is steered to a port that is taken at ::1. It fails at a later address, and
// the next attempt asks the system for a new port.
test.runIf(hasIpv6)('leaves a port to whoever has it at one of the addresses', async () => {
  await using other = createServer()
  await once(other.listen(0, '::1'), 'listening')
  const ours = server()
  // Only the first call is replaced, so the `listen` inside it is already the real one.
  vi.spyOn(ours, 'listen').mockImplementationOnce(() => ours.listen(portOf(other), '127.0.0.1'))
  const stop = await listenOnLoopback(ours)
  expect(portOf(ours)).not.toBe(portOf(other))
  expect(await ask('::1', portOf(ours))).toBe('ours')
  stop()
})

/** Lets every attempt to listen at another address than 127.0.0.1 fail. */
function refuseOthers(code: string): void {
  const listen = Reflect.get(Server.prototype, 'listen')
  vi.spyOn(Server.prototype, 'listen').mockImplementation(function (this: Server, ...where) {
    if (String(where[1]) === '127.0.0.1') return Reflect.apply(listen, this, where)
    // `listenAt` waits for events only after `listen` has returned. An error emitted at once would
    // find no listener and be thrown.
    process.nextTick(() => this.emit('error', Object.assign(new Error(code), { code })))
    return this
  })
}

test('does with 127.0.0.1 on a machine that has no other address', async () => {
  refuseOthers('EADDRNOTAVAIL')
  const ours = server()
  const stop = await listenOnLoopback(ours)
  expect(ours.address()).toMatchObject({ address: '127.0.0.1' })
  expect(await ask('127.0.0.1', portOf(ours))).toBe('ours')
  stop()
})

test.each([
  ['Windows', () => vi.spyOn(os, 'release').mockReturnValue('5.15.153.1-microsoft-standard-WSL2')],
  ['ChromeOS', () => vi.spyOn(fs, 'existsSync').mockReturnValue(true)],
])('stays within reach of a browser on %s', async (_, play) => {
  play()
  const ours = server()
  const stop = await listenOnLoopback(ours)
  expect(ours.address()).toMatchObject({ address: '127.0.0.1' })
  stop()
})

// EACCES doesn't count as a missing address, so every attempt throws, and the last error's message
// ends up in the `StartError`.
test('leaves no port open, which would keep the process from ending, when it fails', async () => {
  refuseOthers('EACCES')
  const ours = server()
  await expect(listenOnLoopback(ours)).rejects.toThrow('EACCES')
  expect(ours.listening).toBe(false)
})
