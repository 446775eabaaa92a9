import type { RequestListener } from 'node:http'
import type { Device } from '../../../device/device.ts'
import type { DeviceOptions } from '../../../host/device.ts'
import { testCleanUp, testDevice } from '../../../host/testing/test-device.ts'
import { serveHosts } from '../../../service/http/serve-hosts.ts'

/** A machine that finds each of the hosts answering so, until the running test has finished. */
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
