import { randomInt } from 'node:crypto'
import { once } from 'node:events'
import fs from 'node:fs'
import type { Server as HttpServer } from 'node:http'
import { type AddressInfo, createServer, type Server } from 'node:net'
import os from 'node:os'
import { StartError } from './start-error.ts'

/**
 * Listens at an address that nobody can know before, which `server.address()` then tells: at an old one, another user of
 * this machine may have left a service worker in the browser. Names such as "view.localhost" lead to the same port.
 * Returns the function that stops listening.
 */
export async function listenOnLoopback(server: HttpServer): Promise<() => void> {
  for (let attempt = 1; ; attempt++) {
    // What begins with 127.0 may have another use. Where the system has only 127.0.0.1, as macOS does, that one is left.
    const fresh = `127.${randomInt(1, 255)}.${randomInt(256)}.${randomInt(1, 255)}`
    try {
      const stop = await listenAt(server, 0, [...(isBrowserOutside() ? [] : [fresh]), ...localhost])
      return () => {
        stop()
        server.closeAllConnections()
      }
    } catch (error) {
      // Another program may have the port at one of the addresses.
      if (attempt === maxAttempts)
        throw new StartError(`Torvane can’t open a port: ${(error as Error).message}`)
    }
  }
}

const maxAttempts = 20

/** Whether this is the Linux within Windows (WSL) or ChromeOS, whose browser reaches it only at "localhost". */
export const isBrowserOutside = (): boolean =>
  /microsoft/i.test(os.release()) || fs.existsSync('/opt/google/cros-containers')

/** A browser looks for "localhost", and for names below it, at either, and would take whoever answers. */
export const localhost = ['127.0.0.1', '::1'] as const

/**
 * Listens at the same port of several addresses, without those that the system doesn't have; undefined stands for all of
 * the machine. Returns the function that stops listening. Throws when the port can't be had at one of them.
 */
export async function listenAt(
  server: Server,
  port: number,
  addresses: readonly (string | undefined)[],
): Promise<() => void> {
  const servers: Server[] = []
  const stop = () => {
    for (const each of servers) each.close()
  }
  for (const address of addresses) {
    const next = server.listening ? handOver(server) : server
    try {
      await once(next.listen(port, address), 'listening')
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException
      if (address !== '127.0.0.1' && isMissing.has(code)) continue
      stop()
      throw error
    }
    // What goes wrong later is reported by the one server that the caller knows.
    if (next !== server) next.on('error', (error) => server.emit('error', error))
    servers.push(next)
    port = (next.address() as AddressInfo).port
  }
  return stop
}

/** A server has one address, so it is handed the connections to the others. An HTTP server needs them half-open. */
const handOver = (server: Server) =>
  createServer({ allowHalfOpen: true, noDelay: true }, (socket) =>
    server.emit('connection', socket),
  )

const isMissing = new Set<string | undefined>(['EADDRNOTAVAIL', 'EAFNOSUPPORT'])
