import type { RequestListener } from 'node:http'
import type { Device } from '../../../device/device.ts'
import type { DeviceOptions } from '../../../host/device.ts'
import { testCleanUp, testDevice } from '../../../host/testing/test-device.ts'
import { serveHosts } from '../../../service/http/serve-hosts.ts'

/** A device on which each host name leads to its listener, until the test ends. */
export async function deviceWithHosts(
  hosts: Record<string, RequestListener>,
  options: Partial<DeviceOptions> = {},
): Promise<Device> {
  const cleanUp = testCleanUp()
  const answer: RequestListener = (request, response) =>
    hosts[request.headers.host ?? '']?.(request, response)
  const localOrigins = await serveHosts(Object.keys(hosts), answer, cleanUp)
  return testDevice({ localOrigins, ...options })
}
