import type { Device } from './device.ts'
import { DeviceError } from './device-error.ts'

export interface DeviceConnection {
  readonly device: Device
  /** Settles when the connection has ended: the host has stopped, or another page has taken over. */
  readonly ended: Promise<'lost' | 'taken over'>
}

/**
 * Connects this page to the host that served it.
 *
 * Fails with the code "another-page" while another page is connected; the person may then choose to take over, which
 * ends that page's connection. Fails with the code "unreachable" when the host has stopped, or when the page was
 * opened by an address that is no longer valid.
 */
export async function connectDevice(
  _options: { takeOver?: boolean } = {},
): Promise<DeviceConnection> {
  throw new DeviceError('other', 'Torvane is not running.', { code: 'unreachable' })
}
