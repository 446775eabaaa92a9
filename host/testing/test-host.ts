import { once } from 'node:events'
import { onTestFinished } from 'vitest'
import { WebSocket } from 'ws'
import type { DeviceConnection } from '../../device/client.ts'
import { devicePath, protocolName } from '../../device/protocol.ts'
import { type Host, type HostOptions, startHost } from '../host.ts'
import { openPage } from './open-page.ts'
import { temporaryFolder } from './test-device.ts'

/** A host with a fresh data folder, both gone when the running test has finished. */
export async function testHost(options: Partial<HostOptions> = {}): Promise<Host> {
  const host = await startHost({ dataFolder: temporaryFolder(), ...options })
  onTestFinished(() => host.close())
  return host
}

/** Connects as the page at the address would, until the running test has finished. */
export function connectPage(address: string, path?: string): Promise<DeviceConnection> {
  const { socket, connection } = openPage(address, path)
  onTestFinished(() => socket.close())
  return connection
}

/** The bare socket of a page, once the host has greeted it: for a page that misbehaves. */
export async function openSocket(host: Host, path = devicePath): Promise<WebSocket> {
  const { host: place, origin, hash } = new URL(host.pageAddress())
  const socket = new WebSocket(`ws://${place}${path}`, [protocolName, hash.slice(1)], { origin })
  await once(socket, 'message')
  return socket
}
