import { onTestFinished } from 'vitest'
import { type DeviceConnection, openConnection } from '../../device/client.ts'
import { devicePath, protocolName } from '../../device/protocol.ts'
import { type Host, type HostOptions, startHost } from '../host.ts'
import { temporaryFolder } from './test-device.ts'

/** A host with a fresh data folder, both gone when the running test has finished. */
export async function testHost(options: Partial<HostOptions> = {}): Promise<Host> {
  const host = await startHost({ dataFolder: temporaryFolder(), ...options })
  onTestFinished(() => host.close())
  return host
}

/** Connects as the page at the address would. */
export function connectPage(address: string, path = devicePath): Promise<DeviceConnection> {
  const { host, origin, hash } = new URL(address)
  const options = { headers: { origin }, protocols: [protocolName, hash.slice(1)] }
  const socket = new WebSocket(`ws://${host}${path}`, options as unknown as string[])
  onTestFinished(() => socket.close())
  return openConnection(socket, () => {})
}
