/*
 * Opens a device connection over a web socket, taking all it needs from the page's address.
 */
import { openConnection } from '../../device/client.ts'
import { devicePath, protocolName } from '../../device/protocol.ts'

/** Connects as the page at the address would. */
export function openPage(address: string, path = devicePath) {
  const { host, origin, hash } = new URL(address)
  // Node's `WebSocket` also accepts options with headers here, which its type doesn't tell.
  const options = { headers: { origin }, protocols: [protocolName, hash.slice(1)] }
  const socket = new WebSocket(`ws://${host}${path}`, options as unknown as string[])
  return { socket, connection: openConnection(socket, () => {}) }
}
